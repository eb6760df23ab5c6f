import type { OpenChat } from '../state/chatState';
import { disappearingLabel } from '../state/names';
import { ThinBar } from './ThinBar';

export function DisappearingBar({ chat: { t, room, isAdmin, hold } }: { chat: OpenChat }) {
  const { details } = room;
  if (!details?.disappearSecs) return null;
  const mayChange = !details.isGroup || isAdmin;
  return (
    <ThinBar
      icon="timer"
      whole
      text={t.disappearOnNotice(disappearingLabel(details.disappearSecs, t))}
      onPress={mayChange ? () => hold({ disappearingSheetOpen: true }) : undefined}
    />
  );
}
