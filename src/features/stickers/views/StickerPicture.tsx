import { useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { Picture } from '@/bubbles/media/Picture';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Tap } from '@/foundation/ui/kit';
import { reduceMotion } from '@/foundation/ui/motion';
import { colors, fonts, fs, radius } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';

interface StickerPictureProps {
  uri: string;
  size: number;
  animated?: boolean;
  /** Stops the animation, for lists with many stickers. */
  still?: boolean;
  label?: string;
  onLongPress?: () => void;
  onError?: () => void;
}

/** A square sticker. An animated one plays at once, or after a tap if the user prefers reduced motion. */
export function StickerPicture({ uri, size, animated, still, label, onLongPress, onError }: StickerPictureProps) {
  const [isCalm] = useState(reduceMotion);
  const [wasTapped, setTapped] = useState(false);
  const moves = !!animated && !still;
  const plays = moves && (!isCalm || wasTapped);
  const picture = <Picture id={uri} uri={uri} fit="contain" moves={!animated || plays} onError={onError} />;
  const box = { width: size, height: size };
  if (!moves || !isCalm) {
    return (
      <View
        role={label ? 'img' : undefined}
        aria-label={label}
        accessible={!!label}
        accessibilityIgnoresInvertColors
        style={box}
      >
        {picture}
      </View>
    );
  }
  return (
    <Tap
      role="button"
      aria-label={label}
      aria-pressed={plays}
      accessibilityIgnoresInvertColors
      delayLongPress={300}
      onLongPress={onLongPress}
      onPress={() => setTapped(!wasTapped)}
      style={box}
    >
      {picture}
      {!plays && <PlayBadge />}
    </Tap>
  );
}

export const PlayBadge = () => (
  <View style={styles.badge}>
    <Icon name="play" size={12} color={colors.white} />
  </View>
);

interface BoxProps extends Omit<StickerPictureProps, 'uri'> {
  uri?: string;
  failed: boolean;
}

/** A `StickerPicture` with placeholders for a file that is still loading or has failed to load. */
export function StickerBox({ uri, failed, label, ...picture }: BoxProps) {
  const { t } = useI18n();
  const { size } = picture;
  if (uri) return <StickerPicture uri={uri} label={label ?? t.sticker} {...picture} />;
  return (
    <View
      accessible
      role="img"
      aria-label={failed ? t.mediaFailed : t.sticker}
      style={[styles.tile, { width: size, height: size }]}
    >
      {failed ? <Text style={styles.failed}>!</Text> : <ActivityIndicator color={colors.primary} />}
    </View>
  );
}

const styles = StyleSheet.create({
  badge: {
    position: 'absolute',
    end: 4,
    bottom: 4,
    width: 24,
    height: 24,
    borderRadius: 12,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: 'rgba(0,0,0,0.55)',
    pointerEvents: 'none',
  },
  tile: {
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.md,
    backgroundColor: colors.lineSoft,
  },
  failed: { fontFamily: fonts.bodyBold, fontSize: fs(20), color: colors.muted },
});
