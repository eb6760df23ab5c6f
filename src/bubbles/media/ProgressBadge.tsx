import { useEffect, useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import Svg, { Circle } from 'react-native-svg';
import type { IconName } from '@/foundation/ui/icons/Icon';
import { Tap } from '@/foundation/ui/kit';
import { colors } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { cancelDownload, useDownloadProgress } from '@/media/downloads';
import { Badge } from './Badge';

const LINE = 3;

interface ProgressBadgeProps {
  icon: IconName;
  /** 0 to 1. Until the first bytes arrive, the ring only spins. */
  done?: number;
  size?: number;
}

/** A round icon with a progress ring. */
export function ProgressBadge({ icon, done, size = 52 }: ProgressBadgeProps) {
  const radius = (size - LINE) / 2 - 2;
  const round = 2 * Math.PI * radius;
  const whole = { width: size, height: size };
  return (
    <Badge icon={icon} size={size}>
      {done ? (
        <Svg {...whole} style={[styles.ring, whole]} aria-hidden>
          <Circle
            cx={size / 2}
            cy={size / 2}
            r={radius}
            fill="none"
            stroke={colors.white}
            strokeWidth={LINE}
            strokeLinecap="round"
            strokeDasharray={[round, round]}
            strokeDashoffset={round * (1 - Math.min(1, done))}
          />
        </Svg>
      ) : (
        <View style={[styles.ring, whole]}>
          <ActivityIndicator color={colors.white} size={size - 6} />
        </View>
      )}
    </Badge>
  );
}

/** Delays the button: most downloads finish before anyone would want to cancel them. */
const SHOW_AFTER_MS = 400;

interface DownloadButtonProps {
  path?: string | null;
  /** True after a tap, which needs feedback at once. */
  asked?: boolean;
  size?: number;
  /** Called before the download is cancelled. */
  onCancel?: () => void;
}

/** Shows the progress of a download; a tap cancels it. */
export function DownloadButton({ path, asked = false, size, onCancel }: DownloadButtonProps) {
  const { t } = useI18n();
  const done = useDownloadProgress(path);
  const [isShown, setShown] = useState(asked);
  useEffect(() => {
    const timer = setTimeout(() => setShown(true), SHOW_AFTER_MS);
    return () => clearTimeout(timer);
  }, []);
  if (!isShown) return null;
  const cancel = () => {
    onCancel?.();
    if (path) cancelDownload(path);
  };
  return (
    <Tap role="button" aria-label={t.cancel} onPress={cancel} style={styles.button}>
      <ProgressBadge icon="close" done={done} size={size} />
    </Tap>
  );
}

const styles = StyleSheet.create({
  button: { borderRadius: 28 },
  // Rotated, so that the ring starts at the top.
  ring: { position: 'absolute', alignItems: 'center', justifyContent: 'center', transform: [{ rotate: '-90deg' }] },
});
