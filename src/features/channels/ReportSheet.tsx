import { showAlert } from '@/foundation/alerts';
import { Sheet } from '@/foundation/ui/sheets';
import { useLast } from '@/foundation/ui/useLast';
import { useI18n } from '@/i18n/engine';
import { type ChannelReportReason, reportChannel } from './channelService';

interface ReportSheetProps {
  channel: string;
  /** What is reported: an update, or without one the whole channel. Null keeps the sheet closed. */
  about: { post: string | null } | null;
  onClose: () => void;
}

/** Asks what is wrong and tells the service's team. */
export function ReportSheet({ channel, about, onClose }: ReportSheetProps) {
  const { t } = useI18n();
  const post = useLast(about)?.post ?? null;
  const reasons: [string, ChannelReportReason][] = [
    [t.reasonSpam, 'spam'],
    [t.reasonScam, 'scam'],
    [t.reasonHate, 'hate or violence'],
    [t.reasonFalse, 'false information'],
    [t.reasonOther, 'other'],
  ];
  return (
    <Sheet
      visible={!!about}
      onClose={onClose}
      title={post ? t.reportPost : t.reportChannel}
      options={reasons.map(([label, why]) => ({
        label,
        onPress: () =>
          reportChannel(channel, post, why).then(
            () => showAlert('', t.reportSent),
            () => showAlert('', t.actionFailed),
          ),
      }))}
    />
  );
}
