/**
 * Browser only: the half of the app that the first screen does not need (see `scripts/lib/laterScript.mjs`). Its file is at
 * hand before anything is drawn, so no module is ever missing; reading it as a script can wait for a quiet moment.
 */

const run = (how: Partial<HTMLScriptElement>) =>
  document.head.appendChild(Object.assign(document.createElement('script'), how));

const AGAIN_MS = 2000;

/** The app can't start without it, so a network that fails is asked until it answers. */
async function fileOf(src: string): Promise<Blob> {
  for (;;) {
    try {
      const answer = (await globalThis.caches?.match(src, { ignoreVary: true }).catch(() => {})) ?? (await fetch(src));
      if (answer.ok && answer.headers.get('content-type')?.includes('javascript')) return await answer.blob();
      // The server has another build by now.
      if (answer.status < 500) setTimeout(() => location.reload(), AGAIN_MS);
    } catch {}
    await new Promise((again) => setTimeout(again, AGAIN_MS));
  }
}

/** Gives the function to call once the app is under way. */
export async function fetchLaterScript(): Promise<() => void> {
  // A developer's server gives everything in one piece.
  const src = document.querySelector<HTMLLinkElement>('link#later')?.href;
  if (!src) return () => {};
  const file = URL.createObjectURL(await fileOf(src));
  let isRead = false;
  const forget = () => {
    isRead = true;
    URL.revokeObjectURL(file);
  };
  // The bundler's last resort for a module that it does not know.
  Object.assign(globalThis, {
    nativeRequire() {
      if (isRead) return;
      const reading = new XMLHttpRequest();
      reading.open('GET', file, false);
      reading.send();
      run({ text: reading.responseText }).remove();
      forget();
    },
  });
  // By its address, since the browser keeps what it compiled under that.
  return () => (globalThis.requestIdleCallback ?? setTimeout)(() => isRead || run({ src, onload: forget }));
}
