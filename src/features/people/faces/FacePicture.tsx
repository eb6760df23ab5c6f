import { Image } from 'expo-image';
import { StyleSheet } from 'react-native';

export interface FacePictureProps {
  uri: string;
  /** Where it is stored. The phone finds a picture that it once loaded by this, whatever the address says now. */
  path: string;
  onLoad: () => void;
  onError: () => void;
}

/** Fills the face that it lies in. */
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
