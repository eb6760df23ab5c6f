/**
 * Treats a browser without media devices or with a failing device list as having no camera, and
 * loads the reader's module on demand.
 */
export async function canReadCodes(): Promise<boolean> {
  const found = await navigator.mediaDevices?.enumerateDevices().catch(() => []);
  return !!found?.some(({ kind }) => kind === 'videoinput');
}

export async function prepareReader(): Promise<void> {
  await import('./browserCodes');
}
