import { Image } from 'expo-image';
import { StyleSheet } from 'react-native';

export interface AvatarPictureProps {
  uri: string;
  /** Storage path, used as the cache key because the URL changes. */
  path: string;
  /** The picture was drawn before. */
  isSeen: boolean;
  onLoad: () => void;
  onError: () => void;
}

/** The photo of an avatar; fills its parent. */
export const AvatarPicture = ({ uri, path, onLoad, onError }: AvatarPictureProps) => (
  <Image
    onLoad={onLoad}
    onError={onError}
    source={{ uri, cacheKey: path }}
    recyclingKey={path}
    cachePolicy="memory-disk"
    contentFit="cover"
    style={StyleSheet.absoluteFill}
  />
);
