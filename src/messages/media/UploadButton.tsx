import { StyleSheet } from 'react-native';
import { Tap } from '@/foundation/ui/kit';
import { useI18n } from '@/i18n/engine';
import { cancel, pauseUpload } from '@/messaging/outbox/outbox';
import { useUploadProgress } from '@/messaging/outbox/uploadProgress';
import type { Message } from '@/messaging/types';
import { Badge } from './Badge';
import { ProgressBadge } from './ProgressBadge';
import { heldUp, moveOn } from './uploads';

/** Whether a message has an upload that can still be held or moved on. */
export const isUploading = ({ pending, failed, localUri, media_path }: Message): boolean =>
  !!failed || (!!pending && !!localUri && !media_path);

/** How far the upload of an own medium is, and the way to hold it or to move it on. */
export function UploadButton({ message, size = 52 }: { message: Message; size?: number }) {
  const { id } = message;
  const { t } = useI18n();
  const held = heldUp(message);
  const done = useUploadProgress(id) ?? message.progress;

  // A tap anywhere on the bubble moves these on.
  if (held === 'failed') return <Badge icon="refresh" size={size} />;
  if (held === 'paused') return <Badge icon="arrowUp" size={size} />;
  if (held) {
    return (
      <Tap role="button" aria-label={t.sendNowOnData} onPress={() => moveOn(message)} style={styles.button}>
        <Badge icon="arrowUp" size={size} />
      </Tap>
    );
  }
  return (
    <Tap role="button" aria-label={t.pauseUpload} onPress={() => pauseUpload(id)} style={styles.button}>
      <ProgressBadge icon="pause" done={done} size={size} />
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
  button: { borderRadius: 26 },
});
