import { useI18n } from '@/i18n/engine';
import { Block, Headline, Line } from '../parts';
import { Standing } from '../Standing';
import { termsText, when } from '../texts';
import type { Tontine, TontineMember } from '../tontines';

export function Terms({ tontine, members }: { tontine: Tontine; members: readonly TontineMember[] }) {
  const { t, lang } = useI18n();
  const { status, max, note, startAt } = tontine;
  return (
    <Block>
      <Headline>{termsText(tontine, t, lang)}</Headline>
      <Standing {...{ members: members.length, max, status }} />
      {!!note && <Line strong>{note}</Line>}
      {status === 'forming' && <Line>{t.tnAutoStart(when(startAt, lang, true))}</Line>}
    </Block>
  );
}
