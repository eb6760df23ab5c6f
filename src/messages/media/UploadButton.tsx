import { ActivityIndicator, StyleSheet, View } from 'react-native';
import Svg, { Circle } from 'react-native-svg';
import { Tap } from '@/foundation/kit';
import { colors } from '@/foundation/theme';
import { useI18n } from '@/i18n/engine';
import { cancel, pauseUpload } from '@/messaging/outbox';
import type { Message } from '@/messaging/types';
import { useUploadProgress } from '@/messaging/uploadProgress';
import { Badge } from './Badge';
import { heldUp, moveOn } from './uploads';

const SIZE = 52;
const LINE = 3;
const RADIUS = (SIZE - LINE) / 2 - 2;
const ROUND = 2 * Math.PI * RADIUS;

/** Whether a message has an upload that can still be held or moved on. */
export const isUploading = ({ pending, failed, localUri, media_path }: Message): boolean =>
  !!failed || (!!pending && !!localUri && !media_path);

/** How far the upload of an own medium is, and the way to hold it or to move it on. */
export function UploadButton({ message }: { message: Message }) {
  const { id } = message;
  const { t } = useI18n();
  const held = heldUp(message);
  const done = useUploadProgress(id) ?? message.progress;

  // A tap anywhere on the bubble moves these on.
  if (held === 'failed') return <Badge icon="refresh" size={SIZE} />;
  if (held === 'paused') return <Badge icon="arrowUp" size={SIZE} />;
  if (held) {
    return (
      <Tap role="button" aria-label={t.sendNowOnData} onPress={() => moveOn(message)} style={styles.button}>
        <Badge icon="arrowUp" size={SIZE} />
      </Tap>
    );
  }
  return (
    <Tap role="button" aria-label={t.pauseUpload} onPress={() => pauseUpload(id)} style={styles.button}>
      <Badge icon="pause" size={SIZE}>
        {done ? (
          <Svg width={SIZE} height={SIZE} style={styles.ring} aria-hidden>
            <Circle
              cx={SIZE / 2}
              cy={SIZE / 2}
              r={RADIUS}
              fill="none"
              stroke={colors.white}
              strokeWidth={LINE}
              strokeLinecap="round"
              strokeDasharray={[ROUND, ROUND]}
              strokeDashoffset={ROUND * (1 - Math.min(1, done))}
            />
          </Svg>
        ) : (
          <View style={styles.ring}>
            <ActivityIndicator color={colors.white} size={SIZE - 6} />
          </View>
        )}
      </Badge>
    </Tap>
  );
}

/** Takes a message back whose medium is still on its way. */
export function CancelButton({ id }: { id: string }) {
  const { t } = useI18n();
  return (
    <Tap role="button" aria-label={t.cancelSending} onPress={() => cancel(id)} style={styles.cancel}>
      <Badge icon="close" size={26} />
    </Tap>
  );
}

const styles = StyleSheet.create({
  cancel: {
    position: 'absolute',
    top: 0,
    end: 0,
    width: 44,
    height: 44,
    alignItems: 'center',
    justifyContent: 'center',
  },
  button: { borderRadius: SIZE / 2 },
  ring: {
    position: 'absolute',
    width: SIZE,
    height: SIZE,
    alignItems: 'center',
    justifyContent: 'center',
    // It begins at the top.
    transform: [{ rotate: '-90deg' }],
  },
});
