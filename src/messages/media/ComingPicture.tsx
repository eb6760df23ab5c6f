import { Image } from 'expo-image';
import { memo, useState } from 'react';
import { StyleSheet } from 'react-native';
import { tinyPictureUri } from '@/media/tinyPicture';
import { Picture, type PictureProps } from './Picture';

interface ComingPictureProps extends PictureProps {
  /** What the message brought along, from whoever sent it. */
  tiny: unknown;
  /** Changes when the picture is to be loaded anew. */
  round?: number;
}

/** A picture that is seen blurred until it is there. Its address is empty before it is known. */
export function ComingPicture({ tiny, round, ...picture }: ComingPictureProps) {
  const { uri } = picture;
  const [drawn, setDrawn] = useState('');
  return (
    <>
      {(!uri || drawn !== uri) && <Blurred tiny={tiny} />}
      {!!uri && <Picture key={round} {...picture} onSize={() => setDrawn(uri)} />}
    </>
  );
}

const Blurred = memo(function Blurred({ tiny }: { tiny: unknown }) {
  const uri = tinyPictureUri(tiny);
  return (
    uri && (
      <Image
        source={{ uri }}
        blurRadius={6}
        loading="eager"
        draggable={false}
        accessible={false}
        style={styles.blurred}
      />
    )
  );
});

const styles = StyleSheet.create({
  // Its blurred edges lie outside.
  blurred: { ...StyleSheet.absoluteFill, transform: [{ scale: 1.12 }], pointerEvents: 'none' },
});
