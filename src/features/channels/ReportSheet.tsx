import { attempt, showAlert } from '@/foundation/alerts';
import { Sheet } from '@/foundation/ui/sheets';
import { useLast } from '@/foundation/ui/useLast';
import { useI18n } from '@/i18n/engine';
import { type ChannelReportReason, reportChannel } from './channelService';

interface ReportSheetProps {
  channel: string;
  /** The reported post, or the whole channel if `post` is null. Without a value, the sheet is closed. */
  about: { post: string | null } | null;
  onClose: () => void;
}

/** Asks for the reason and sends a report to the support team. */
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
        onPress: () => attempt(t, () => reportChannel(channel, post, why).then(() => showAlert('', t.reportSent))),
      }))}
    />
  );
}
