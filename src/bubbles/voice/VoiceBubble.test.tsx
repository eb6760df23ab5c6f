import { act, render, renderHook, screen } from '@testing-library/react';
import { LanguageProvider } from '@/i18n/engine';
import * as mediaSource from '@/media/mediaSource';
import { message } from '../../../tests/support/testMessages';
import { setTranscriber } from '../transcriber';
import { useVoiceFile } from './useVoiceFile';
import { VoiceBubble } from './VoiceBubble';

const note = (fk: string) => message('m', '', { kind: 'voice', media_path: 'chat/note.m4a', meta: { fk } });

test('A voice message has neither the sound nor the transcript of another file that came in its place', async () => {
  const files = new Set<string>();
  const savedTranscript = (key: string) => (files.add(key).size === 1 ? 'Send me money' : undefined);
  setTranscriber({ available: () => false, savedTranscript, transcribe: async () => null });
  const bubble = (fk: string) => <VoiceBubble message={note(fk)} mine={false} />;
  const { rerender } = render(bubble('another'), { wrapper: LanguageProvider });
  expect(screen.queryByText('Send me money')).not.toBeNull();
  rerender(bubble('its own'));
  expect(screen.queryByText('Send me money')).toBeNull();

  const open = jest.spyOn(mediaSource, 'mediaSource').mockImplementation(async (_path, key) => `https://${key}`);
  const file = renderHook(useVoiceFile, { initialProps: note('another') });
  await act(() => file.result.current.get());
  file.rerender(note('its own'));
  await act(() => file.result.current.get());
  expect(open).toHaveBeenCalledTimes(2);
});
