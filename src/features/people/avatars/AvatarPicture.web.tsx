import type { AvatarPictureProps } from './AvatarPicture';

const filling = { position: 'absolute', inset: 0, width: '100%', height: '100%', objectFit: 'cover' } as const;

/**
 * A plain `img`: the usual image component measures itself and renders twice, which is too slow for a scrolling list.
 */
export const AvatarPicture = ({ uri, onLoad, onError }: AvatarPictureProps) => (
  <img alt="" src={uri} decoding="async" draggable={false} onLoad={onLoad} onError={onError} style={filling} />
);
