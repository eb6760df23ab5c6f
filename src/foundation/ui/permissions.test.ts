import en from '@/i18n/en';
import { attachAlertHost, type QueuedAlert } from '../alerts';
import { ensurePermission, hasPermission } from './permissions';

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
  expect(await ensurePermission('microphone', en, { quiet: true })).toBe(
    state === 'granted' || (state === 'prompt' && systemAnswer),
  );
  expect(shown).toEqual([]);
  expect(await hasPermission('microphone')).toBe(state === 'granted');
  stop();
});
