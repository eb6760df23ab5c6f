import { useI18n } from '@/i18n/engine';
import { Block, Headline, Line } from '../parts';
import { eventText, when } from '../texts';
import type { TontineEvent } from '../tontines';

export function Activity({ events }: { events: readonly TontineEvent[] }) {
  const { t, lang } = useI18n();
  return (
    <Block>
      <Headline>{t.tnActivity}</Headline>
      {events.map((event, at) => (
        // New events come first, so a stable key counts from the end.
        <Line key={events.length - at}>{[when(event.at, lang, true), eventText(event, t, lang)].join(' · ')}</Line>
      ))}
    </Block>
  );
}
