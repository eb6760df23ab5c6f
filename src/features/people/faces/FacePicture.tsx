import { Image } from 'expo-image';
import { StyleSheet } from 'react-native';

export interface FacePictureProps {
  uri: string;
  /** Storage path, used as the cache key because the URL changes. */
  path: string;
  onLoad: () => void;
  onError: () => void;
}

/** The photo of an avatar; fills its parent. */
export const FacePicture = ({ uri, path, ...told }: FacePictureProps) => (
  <Image
    {...told}
    source={{ uri, cacheKey: path }}
    recyclingKey={path}
    cachePolicy="memory-disk"
    contentFit="cover"
    style={StyleSheet.absoluteFill}
  />
);
