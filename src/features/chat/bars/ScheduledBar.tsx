import { Icon } from '@/foundation/ui/icons/Icon';
import { colors } from '@/foundation/ui/theme';
import type { OpenChat } from '../state/chatState';
import { ThinBar } from './ThinBar';

export function ScheduledBar({ chat: { t, state, hold } }: { chat: OpenChat }) {
  const count = state.use(({ scheduledRows }) => scheduledRows.length);
  const hasFailed = state.use(({ scheduledRows }) => scheduledRows.some(({ refused }) => refused));
  if (!count) return null;
  return (
    <ThinBar
      icon={hasFailed ? 'alert' : 'clock'}
      text={hasFailed ? t.statusFailed : t.scheduledCount(count)}
      onPress={() => hold({ scheduledSheetOpen: true })}
      end={<Icon name="chevron" size={18} color={colors.muted} />}
    />
  );
}
