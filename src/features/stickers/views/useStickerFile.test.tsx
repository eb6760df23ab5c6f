import { useLayoutEffect } from 'react';
import { createRoot } from 'react-dom/client';
import { files } from '@/platform/files';
import { until } from '../../../../tests/support/testPhone';
import { useStickerFile } from './useStickerFile';

let deliver!: (uri: string) => void;
const load = jest.fn(() => new Promise<string>((resolve) => (deliver = resolve)));

function Sticker({ onLayout }: { onLayout?: () => void }) {
  const { uri } = useStickerFile({ id: 'smile', mime: 'image/webp' }, load);
  useLayoutEffect(() => onLayout?.(), [onLayout]);
  return uri ?? 'loading';
}

test('A sticker that another view finds while this one is being rendered appears', async () => {
  jest.spyOn(files, 'info').mockResolvedValue(null);
  jest.spyOn(files, 'showable').mockImplementation(async (uri) => uri);
  // The testing library would run all effects before the file arrives.
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: false });
  const place = document.createElement('div');
  const root = createRoot(place);
  root.render(<Sticker key="first" />);
  await until(() => load.mock.calls.length);
  root.render(<Sticker key="second" onLayout={() => deliver('blob:smile')} />);
  await until(() => place.textContent === 'blob:smile');
  root.unmount();
});
