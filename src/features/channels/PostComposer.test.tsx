import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import * as alerts from '@/foundation/alerts';
import { LanguageProvider } from '@/i18n/engine';
import * as choosing from '@/media/choosePhoto';
import type { MediaItem } from '@/media/pick';
import * as channelService from './channelService';
import { PostComposer } from './PostComposer';

const PHOTO: MediaItem = { kind: 'image', uri: 'data:image/png;base64,AA==', width: 1, height: 1 };

afterEach(() => {
  cleanup();
  jest.restoreAllMocks();
});

test('A post waits for its photo, and is the same post when the user leaves meanwhile and sends it again', async () => {
  let ready = (_: MediaItem) => {};
  jest.spyOn(choosing, 'choosePhoto').mockImplementation((_from, _t, _side, _square, onPicked) => {
    onPicked?.();
    return new Promise((resolve) => {
      ready = resolve;
    });
  });
  jest.spyOn(alerts, 'showAlert').mockImplementation(() => {});
  const post = jest.spyOn(channelService, 'postToChannel').mockRejectedValue(new Error('Network request failed'));
  const onSent = jest.fn();
  const press = (name: string) => act(async () => void fireEvent.click(screen.getByRole('button', { name })));

  render(<PostComposer channel="c1" onSent={onSent} />, { wrapper: LanguageProvider });
  fireEvent.change(screen.getByRole('textbox'), { target: { value: 'Seen from the hill' } });
  await press('Photo');
  await press('Send');
  expect(post).not.toHaveBeenCalled();
  await act(async () => ready(PHOTO));
  await press('Send');
  cleanup();

  post.mockResolvedValue(undefined);
  render(<PostComposer channel="c1" onSent={onSent} />, { wrapper: LanguageProvider });
  await press('Send');
  const [first, second] = post.mock.calls;
  expect(first).toEqual(['c1', 'Seen from the hill', PHOTO, expect.any(String)]);
  expect(second).toEqual(first);
  expect(onSent).toHaveBeenCalledTimes(1);
  // Only the button is left.
  expect(screen.getAllByLabelText('Photo')).toHaveLength(1);
});
