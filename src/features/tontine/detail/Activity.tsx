import { useEffect, useState } from 'react';
import { useAttempt } from '@/foundation/timing/useAttempt';
import { Button } from '@/foundation/ui/kit';
import { useI18n } from '@/i18n/engine';
import { Block, Headline, Line } from '../parts';
import { eventText, when } from '../texts';
import { EVENTS_AT_ONCE, olderEvents, type TontineEvent } from '../tontines';

/** Puts the latest events before the older ones that were loaded. If some in between are missing, the older ones go. */
function joined(latest: readonly TontineEvent[], held: readonly TontineEvent[]): readonly TontineEvent[] {
  const last = latest.at(-1)?.id ?? 0;
  return held[0] && held[0].id >= last ? [...latest, ...held.filter(({ id }) => id < last)] : latest;
}

export function Activity({ tid, events }: { tid: string; events: readonly TontineEvent[] }) {
  const { t, lang } = useI18n();
  const [held, setHeld] = useState(events);
  const [first, setFirst] = useState<number>();
  const { busy, run } = useAttempt(t);
  useEffect(() => setHeld((old) => joined(events, old)), [events]);
  const oldest = held.at(-1)?.id;
  const loadOlder = () =>
    run(async () => {
      const older = await olderEvents(tid, oldest!);
      setHeld((now) => (now.at(-1)?.id === oldest ? [...now, ...older] : now));
      if (older.length < EVENTS_AT_ONCE) setFirst(older.at(-1)?.id ?? oldest);
    });
  return (
    <Block>
      <Headline>{t.tnActivity}</Headline>
      {held.map((event) => (
        <Line key={event.id}>{[when(event.at, lang, true), eventText(event, t, lang)].join(' · ')}</Line>
      ))}
      {held.length >= EVENTS_AT_ONCE && oldest !== first && (
        <Button variant="ghost" label={t.admLoadMore} busy={busy} onPress={loadOlder} />
      )}
    </Block>
  );
}
