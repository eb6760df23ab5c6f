import type { SyntheticEvent } from 'react';
import { isOversized } from '@/media/pictureCheck';
import type { AvatarPictureProps } from './AvatarPicture';

const filling = { position: 'absolute', inset: 0, width: '100%', height: '100%', objectFit: 'cover' } as const;
const unseen = { ...filling, visibility: 'hidden' } as const;

/**
 * A plain `img`: the usual image component measures itself and renders twice, which is too slow for a scrolling list.
 * The browser decodes only what is visible, so a new picture stays hidden until its size is known.
 */
export function AvatarPicture({ uri, isSeen, onLoad, onError }: AvatarPictureProps) {
  const show = ({ currentTarget: { naturalWidth, naturalHeight, style } }: SyntheticEvent<HTMLImageElement>) => {
    if (isOversized(naturalWidth, naturalHeight)) return onError();
    style.visibility = 'visible';
    onLoad();
  };
  return (
    <img
      alt=""
      src={uri}
      decoding="async"
      draggable={false}
      onLoad={show}
      onError={onError}
      style={isSeen ? filling : unseen}
    />
  );
}
