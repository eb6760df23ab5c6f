import { Image } from 'expo-image';
import { memo, useEffect, useRef } from 'react';
import { StyleSheet } from 'react-native';
import { FirstFrame } from './FirstFrame';

interface PictureProps {
  /** The message: a view that is used again never shows the picture of another one. */
  id: string;
  uri: string;
  /** Where the picture is stored. Its link changes every day. */
  cacheKey?: string | null;
  fit?: 'cover' | 'contain';
  /** An animated picture stands still while this is false. */
  moves?: boolean;
  /** All the pixels, for somebody who looks closely. */
  full?: boolean;
  /** One of many that are leafed through. */
  passing?: boolean;
  onError?: () => void;
  onSize?: (size: { width: number; height: number }) => void;
}

/** A still or moving picture that fills the view around it. */
export const Picture = memo(function Picture(props: PictureProps) {
  const { id, uri, cacheKey, fit = 'cover', moves = true, full, passing, onError, onSize } = props;
  const image = useRef<Image>(null);
  useEffect(() => {
    // Only a picture that has frames, and has loaded, knows how.
    const change = moves ? image.current?.startAnimating?.() : image.current?.stopAnimating?.();
    change?.catch(() => {});
  }, [moves]);
  // What was unlocked on this device must not lie in the cache of the image layer too, which nobody clears at sign-out.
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
      // What lies around it says what it is.
      accessibilityLabel=""
      onError={onError}
      onLoad={onSize && (({ source }) => onSize(source))}
      style={styles.picture}
    />
  );
});

// Touches belong to what lies around the picture.
const styles = StyleSheet.create({ picture: { ...StyleSheet.absoluteFill, pointerEvents: 'none' } });
