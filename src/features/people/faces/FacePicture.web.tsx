import type { FacePictureProps } from './FacePicture';

const filling = { position: 'absolute', inset: 0, width: '100%', height: '100%', objectFit: 'cover' } as const;

/** The browser's own picture: the usual one measures itself and draws twice, which a list that scrolls can't afford. */
export const FacePicture = ({ uri, onLoad, onError }: FacePictureProps) => (
  <img alt="" src={uri} decoding="async" draggable={false} onLoad={onLoad} onError={onError} style={filling} />
);
