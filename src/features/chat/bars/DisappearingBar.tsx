import type { Dictionary } from '@/i18n/en';
import type { OpenChat } from '../chatState';
import { ThinBar } from './ThinBar';

/** How long messages stay, in words. */
export function disappearingLabel(secs: number | undefined, t: Dictionary): string {
  if (secs === 86_400) return t.disappear24h;
  if (secs === 604_800) return t.disappear7d;
  return secs === 7_776_000 ? t.disappear90d : t.off;
}

export function DisappearingBar({ chat: { t, room, isAdmin, hold } }: { chat: OpenChat }) {
  const { details } = room;
  if (!details?.disappearSecs) return null;
  const mayChange = !details.isGroup || isAdmin;
  return (
    <ThinBar
      icon="timer"
      text={t.disappearOnNotice(disappearingLabel(details.disappearSecs, t))}
      onPress={mayChange ? () => hold({ disappearingSheetOpen: true }) : undefined}
    />
  );
}
