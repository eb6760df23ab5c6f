import { memo } from 'react';
import { type PreviewSticker, previewName, previewStickerUri } from '../packs/sharing';
import { stickerUri } from '../packs/stickerFiles';
import type { Sticker } from '../packs/types';
import { StickerBox } from './StickerPicture';
import { useStickerFile } from './useStickerFile';

interface LibraryStickerProps {
  sticker: Sticker;
  size: number;
  still?: boolean;
  label?: string;
}

/** A sticker from one of the user's own packs. */
export const LibrarySticker = memo(function LibrarySticker({ sticker, label, ...look }: LibraryStickerProps) {
  const file = useStickerFile(sticker, () => stickerUri(sticker));
  return <StickerBox {...file} {...look} animated={sticker.animated} label={label ?? sticker.emoji ?? undefined} />;
});

/** A sticker from a pack that somebody shared. */
export const PreviewStickerView = memo(function PreviewStickerView(props: { sticker: PreviewSticker; size: number }) {
  const { sticker, size } = props;
  const file = useStickerFile(previewName(sticker), () => previewStickerUri(sticker));
  return <StickerBox {...file} size={size} animated={sticker.animated} label={sticker.emoji ?? undefined} />;
});
