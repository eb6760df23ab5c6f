import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { LanguageProvider } from '@/i18n/engine';
import { files } from '@/platform/files';
import { imageTools } from '@/platform/imageTools';
import { picker } from '@/platform/picker';
import { StickerPanel } from './StickerPanel';

// The panel needs no router.
jest.mock('expo-router', () => ({ router: {} }));
afterEach(cleanup);

test('A photo can be made into a sticker on this device and sent at once', async () => {
  const made = files.join(files.cacheFolder, 'made.webp');
  await files.writeText(made, 'a picture');
  // Picking and drawing pictures needs a real browser.
  picker.fromLibrary = async () => [{ uri: made } as Awaited<ReturnType<typeof picker.fromLibrary>>[0]];
  imageTools.toSquareWebp = async () => made;
  const sent: string[] = [];
  const panel = <StickerPanel onPick={(id) => sent.push(id)} onPickFile={(uri) => sent.push(uri)} />;
  await act(async () => render(<LanguageProvider>{panel}</LanguageProvider>));
  fireEvent.click(screen.getByText('Merci beaucoup!'));
  fireEvent.click(screen.getByRole('tab', { name: 'My stickers' }));
  fireEvent.click(screen.getByText('Make from a photo'));
  const sticker = await screen.findByRole('button', { name: '' }, { timeout: 5000 });
  fireEvent.click(sticker);
  expect(sent[0]).toBe('t:merci');
  expect(await files.readText(sent[1]!)).toBe('a picture');
});
