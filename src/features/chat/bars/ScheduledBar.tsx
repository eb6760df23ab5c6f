import { Icon } from '@/foundation/ui/icons/Icon';
import { colors } from '@/foundation/ui/theme';
import type { OpenChat } from '../state/chatState';
import { ThinBar } from './ThinBar';

export function ScheduledBar({ chat: { t, state, hold } }: { chat: OpenChat }) {
  const count = state.use(({ scheduledRows }) => scheduledRows.length);
  if (!count) return null;
  return (
    <ThinBar
      icon="clock"
      text={t.scheduledCount(count)}
      onPress={() => hold({ scheduledSheetOpen: true })}
      end={<Icon name="chevron" size={18} color={colors.muted} />}
    />
  );
}
