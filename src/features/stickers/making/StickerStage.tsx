import { type Ref, useImperativeHandle, useRef } from 'react';
import { Image, StyleSheet, Text, View } from 'react-native';
import { captureRef } from 'react-native-view-shot';
import { fonts } from '@/foundation/ui/theme';
import { BOX, CAPTION, inkOfCaption, type StickerDrawing } from './captionLook';
import { STICKER_SIDE } from './stickerFile';

export interface StickerStageHandle {
  /** Saves the shown sticker to a new file and resolves to its URI. */
  take: () => Promise<string>;
}

export interface StickerStageProps extends StickerDrawing {
  ref: Ref<StickerStageHandle>;
}

/** Shows a photo with its caption. The sticker is a screenshot of this view. */
export function StickerStage({ ref, photo, text, atTop, isDark }: StickerStageProps) {
  const view = useRef<View>(null);
  useImperativeHandle(ref, () => ({
    take: () => captureRef(view, { format: 'png', width: STICKER_SIDE, height: STICKER_SIDE, result: 'tmpfile' }),
  }));
  const { color, glow } = inkOfCaption(isDark);
  return (
    <View ref={view} collapsable={false} style={styles.box}>
      <Image source={{ uri: photo }} resizeMode="cover" fadeDuration={0} style={styles.photo} />
      {!!text && (
        <Text
          numberOfLines={CAPTION.lines}
          adjustsFontSizeToFit
          minimumFontScale={0.5}
          allowFontScaling={false}
          style={[styles.text, atTop ? styles.top : styles.bottom, { color, textShadowColor: glow }]}
        >
          {text}
        </Text>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  box: { width: BOX, height: BOX, overflow: 'hidden' },
  photo: { width: BOX, height: BOX },
  text: {
    position: 'absolute',
    left: CAPTION.side,
    right: CAPTION.side,
    fontFamily: fonts.display,
    fontSize: CAPTION.size,
    lineHeight: CAPTION.size * CAPTION.lineHeight,
    textAlign: 'center',
    textShadowRadius: CAPTION.glow,
    textShadowOffset: { width: 0, height: 0 },
  },
  top: { top: CAPTION.edge },
  bottom: { bottom: CAPTION.edge },
});
