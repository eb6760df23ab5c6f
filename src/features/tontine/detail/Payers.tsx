import { Fragment } from 'react';
import { Avatar } from '@/features/people';
import { AvatarRow } from '@/foundation/ui/AvatarRow';
import { Card, Sep } from '@/foundation/ui/kit';
import { useI18n } from '@/i18n/engine';
import { Tag } from '../parts';
import type { CurrentDue, TontineRound, TontineView } from '../tontines';
import { dueState, roundText } from './shared';

/** Shows who has paid in the open round. */
export function Payers({ view, round, dues }: { view: TontineView; round: TontineRound; dues: readonly CurrentDue[] }) {
  const { t } = useI18n();
  if (!dues.length) return null;
  return (
    <Card title={roundText(view, round.n, t)}>
      {dues.map((due, at) => (
        <Fragment key={due.userId}>
          {at > 0 && <Sep inset={68} />}
          <AvatarRow
            avatar={<Avatar id={due.userId} name={due.name ?? '?'} size={40} />}
            name={due.name ?? '?'}
            detail={due.paidByName ? t.tnPaidBy(due.paidByName) : undefined}
            end={<Tag {...dueState(due, t)} />}
          />
        </Fragment>
      ))}
    </Card>
  );
}
