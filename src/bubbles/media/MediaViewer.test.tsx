import { fireEvent, render, waitFor } from '@testing-library/react';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { LanguageProvider } from '@/i18n/engine';
import { setAutoDownload } from '@/media/dataMode';
import { cachedImage } from '@/media/mediaSource';
import type { Message } from '@/messaging/types';
import { MediaViewer } from './MediaViewer';

jest.mock('@/media/mediaSource', () => ({
  cachedImage: jest.fn(async (path: string) => `https://files.example/${path}`),
  isOnDevice: async () => false,
}));

const metrics = { frame: { x: 0, y: 0, width: 360, height: 640 }, insets: { top: 0, left: 0, right: 0, bottom: 0 } };
Object.defineProperties(document.documentElement, { clientWidth: { value: 360 }, clientHeight: { value: 640 } });

const photo = (id: string) => ({ id, kind: 'image', body: '', media_path: id, conversation_id: 'chat' }) as Message;

test.each([
  ['never', ['b'], ['b', 'c']],
  ['always', ['a', 'b', 'c'], ['a', 'b', 'c']],
] as const)(
  'photos beside the open one load early only if they may without a tap: %s',
  async (photos, open, turned) => {
    await setAutoDownload({ photos });
    const loads = jest.mocked(cachedImage);
    loads.mockClear();
    const loaded = () => [...new Set(loads.mock.calls.map(([path]) => path))].sort();
    const { unmount } = render(
      <SafeAreaProvider initialMetrics={metrics}>
        <LanguageProvider>
          <MediaViewer items={['a', 'b', 'c'].map(photo)} start={1} onClose={() => {}} />
        </LanguageProvider>
      </SafeAreaProvider>,
    );
    await waitFor(() => expect(loaded()).toEqual(open));
    fireEvent.keyDown(document.body, { key: 'ArrowRight' });
    await waitFor(() => expect(loaded()).toEqual(turned));
    unmount();
  },
);
