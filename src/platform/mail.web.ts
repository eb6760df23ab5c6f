const OPENS_WITHIN_MS = 1500;

/** Browsers don't report whether a mail app opened, but the page loses focus when one does. */
export async function openMail(address: string): Promise<void> {
  const left = new Promise((resolve) => window.addEventListener('blur', resolve, { once: true }));
  const nothing = new Promise((_, reject) => {
    setTimeout(reject, OPENS_WITHIN_MS, new Error('No mail app opened'));
  });
  // A new tab for this address would stay behind empty.
  window.location.href = address;
  await Promise.race([left, nothing]);
}
