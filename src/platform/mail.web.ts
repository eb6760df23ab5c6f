const OPENS_WITHIN_MS = 1500;

/** A browser does not tell whether it found a mail app, but the page loses the focus to it. */
export async function openMail(address: string): Promise<void> {
  const left = new Promise((resolve) => window.addEventListener('blur', resolve, { once: true }));
  const nothing = new Promise((_, reject) => {
    setTimeout(reject, OPENS_WITHIN_MS, new Error('No mail app opened'));
  });
  // Not in a tab of its own, which would stay behind empty.
  window.location.href = address;
  await Promise.race([left, nothing]);
}
