import en from '@/i18n/en';
import type { QueuedAlert } from '../alerts';

/**
 * Columns: the browser's permission before its own dialog, the answer to that dialog, the user's taps in the app's
 * dialogs, the titles of these dialogs, and the result.
 */
test.each([
  ['granted before', 'granted', true, [], [], true],
  ['not decided yet, then granted', 'prompt', true, ['Continue'], ['Why Ruzuvavi asks'], true],
  ['not now', 'prompt', true, ['Not now'], ['Why Ruzuvavi asks'], false],
  ['dismissed', 'prompt', true, [undefined], ['Why Ruzuvavi asks'], false],
  ['refused in the system dialog', 'prompt', false, ['Continue'], ['Why Ruzuvavi asks', 'Permission needed'], false],
  ['refused for good', 'denied', true, [], ['Permission needed'], false],
])('%s', async (_, state, systemAnswer, taps, titles, result) => {
  Object.defineProperty(navigator, 'permissions', { value: { query: async () => ({ state }) }, configurable: true });
  Object.defineProperty(navigator, 'mediaDevices', {
    value: { getUserMedia: async () => (systemAnswer ? { getTracks: () => [] } : Promise.reject(new Error('no'))) },
    configurable: true,
  });
  // Like a page that has just been loaded.
  jest.resetModules();
  const { attachAlertHost } = await import('../alerts');
  const { ensurePermission, hasPermission } = await import('./permissions');
  const shown: QueuedAlert[] = [];
  const stop = attachAlertHost((alert) => {
    const tap = taps[shown.push(alert) - 1];
    const button = alert.buttons.find(({ text }) => text === tap);
    if (button) button.onPress?.();
    else alert.options?.onDismiss?.();
  });

  expect(await ensurePermission('microphone', en)).toBe(result);
  expect(shown.map(({ title }) => title)).toEqual(titles);
  shown.length = 0;
  const isAllowed = state === 'granted' || (state === 'prompt' && systemAnswer);
  expect(await ensurePermission('microphone', en, { quiet: true })).toBe(isAllowed);
  expect(shown).toEqual([]);
  // A browser may report "prompt" even then. Nobody could record a voice message if the app believed it.
  expect(await hasPermission('microphone')).toBe(isAllowed);
  stop();
});
