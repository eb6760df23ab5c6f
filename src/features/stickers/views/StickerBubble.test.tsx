import { act, cleanup, render, screen } from '@testing-library/react';
import { LanguageProvider } from '@/i18n/engine';
import type { Message } from '@/messaging/types';
import { StickerBubble } from './StickerBubble';

jest.mock('expo-router', () => ({ router: {} }));
afterEach(cleanup);

test.each([
  [1, true],
  [128, false],
])('A sticker that claims to have %s parts loads automatically: %s', async (parts, isLoaded) => {
  const fetched = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('no network'));
  const media_path = `chat/${parts}.bin`;
  const message = { id: 'm', kind: 'sticker', body: 'custom', media_path, meta: { parts } };
  const bubble = <StickerBubble message={message as Message} onLongPress={() => {}} />;
  await act(async () => render(<LanguageProvider>{bubble}</LanguageProvider>));
  await screen.findByText("Couldn't load this.");
  expect(JSON.stringify(fetched.mock.calls).includes(`${parts}.bin`)).toBe(isLoaded);
});
