import { Image } from 'expo-image';
import { memo, useEffect, useRef } from 'react';
import { StyleSheet } from 'react-native';
import { useDrawable } from '@/media/pictureCheck';
import { FirstFrame } from './FirstFrame';

interface PictureProps {
  /** Id of the message, so that a recycled view never shows another message's picture. */
  id: string;
  uri: string;
  /** Storage path of the picture, because its URL changes every day. */
  cacheKey?: string | null;
  fit?: 'cover' | 'contain';
  /** False pauses an animated picture. */
  moves?: boolean;
  /** Loads the full resolution, for zooming in. */
  full?: boolean;
  /** Keeps the picture out of the memory cache, for a viewer that pages through many. */
  passing?: boolean;
  onError?: () => void;
  onSize?: (size: { width: number; height: number }) => void;
}

/** A still or animated picture that fills its parent. */
export const Picture = memo(function Picture(props: PictureProps) {
  const { id, uri: wanted, cacheKey, fit = 'cover', moves = true, full, passing, onError, onSize } = props;
  const uri = useDrawable(id, wanted, onError);
  const image = useRef<Image>(null);
  useEffect(() => {
    // These calls fail for pictures that are not animated or not loaded yet.
    const change = moves ? image.current?.startAnimating?.() : image.current?.stopAnimating?.();
    change?.catch(() => {});
  }, [moves]);
  if (!uri) return null;
  // Decrypted files must not reach the image library's disk cache, which sign-out doesn't clear.
  const isOnWeb = /^https?:/.test(uri);
  if (!moves && FirstFrame) return <FirstFrame uri={uri} fit={fit} onError={onError} onSize={onSize} />;
  return (
    <Image
      ref={image}
      source={{ uri, ...(isOnWeb && cacheKey && { cacheKey }) }}
      recyclingKey={id}
      cachePolicy={isOnWeb ? (passing ? 'disk' : 'memory-disk') : passing ? 'none' : 'memory'}
      contentFit={fit}
      autoplay={moves}
      allowDownscaling={!full}
      loading="eager"
      draggable={false}
      accessible={false}
      // The surrounding view has the label.
      accessibilityLabel=""
      onError={onError}
      onLoad={onSize && (({ source }) => onSize(source))}
      style={styles.picture}
    />
  );
});

// The surrounding view handles the touches.
const styles = StyleSheet.create({ picture: { ...StyleSheet.absoluteFill, pointerEvents: 'none' } });
