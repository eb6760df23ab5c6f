import { useState } from 'react';
import { Chips } from '@/foundation/ui/Chips';
import { useI18n } from '@/i18n/engine';
import { Block, Headline, Line } from '../parts';
import { type Mark, tontineMark } from '../tontines';
import type { Changeable } from './shared';

/** Lets the creator record who came to a meeting. */
export function Attendance({ view, change }: Changeable) {
  const { t } = useI18n();
  const [chosen, setChosen] = useState<number>();
  const { tontine, members, rounds, attendance } = view;
  const hasFines = tontine.fineAbsent > 0 || tontine.fineLate > 0;
  const eligible = rounds.filter(({ n, status }) => status !== 'pending' && n >= Math.max(1, tontine.currentRound - 1));
  // The chosen round can no longer be marked once later rounds have opened.
  const round = (
    eligible.find(({ n }) => n === chosen) ??
    eligible.find(({ status }) => status === 'open') ??
    eligible.at(-1)
  )?.n;
  if (!hasFines || (tontine.status !== 'active' && tontine.status !== 'done') || round === undefined) return null;

  const marks: { value: Mark; text: string }[] = [
    { value: 'present', text: t.tnPresent },
    { value: 'late', text: t.tnLateMeet },
    { value: 'absent', text: t.tnAbsent },
  ];
  return (
    <Block>
      <Headline>{t.tnMeetTitle}</Headline>
      <Line>{t.tnMeetHint}</Line>
      <Chips
        label={t.tnMeetTitle}
        hidesLabel
        options={eligible.map(({ n }) => ({ value: n, text: t.tnMeetRound(n) }))}
        value={round}
        onChange={setChosen}
      />
      {members.map(({ id, name }) => (
        <Chips
          key={id}
          label={name ?? '?'}
          columns={3}
          options={marks}
          value={attendance.find((mark) => mark.round === round && mark.userId === id)?.status}
          onChange={(status) => change(() => tontineMark(tontine.id, round, id, status))}
        />
      ))}
    </Block>
  );
}
