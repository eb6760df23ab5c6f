import { StyleSheet } from 'react-native';
import { Tap } from '@/foundation/ui/kit';
import { useI18n } from '@/i18n/engine';
import { cancel, pauseUpload } from '@/messaging/outbox/outbox';
import { useUploadProgress } from '@/messaging/outbox/uploadProgress';
import type { Message } from '@/messaging/types';
import { Badge } from './Badge';
import { ProgressBadge } from './ProgressBadge';
import { continueUpload, stalledReason } from './uploads';

/** Whether the message has an upload that can still be paused, resumed or retried. */
export const isUploading = ({ pending, failed, localUri, media_path }: Message): boolean =>
  !!failed || (!!pending && !!localUri && !media_path);

/** Shows the progress of an upload, with a button to pause it or to send it now. */
export function UploadButton({ message, size = 52 }: { message: Message; size?: number }) {
  const { id } = message;
  const { t } = useI18n();
  const held = stalledReason(message);
  const done = useUploadProgress(id) ?? message.progress;

  // In these two cases a tap anywhere on the bubble continues the upload.
  if (held === 'failed') return <Badge icon="refresh" size={size} />;
  if (held === 'paused') return <Badge icon="arrowUp" size={size} />;
  if (held) {
    return (
      <Tap role="button" aria-label={t.sendNowOnData} onPress={() => continueUpload(message)} style={styles.button}>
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

/** Cancels a message whose file is still uploading. */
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
