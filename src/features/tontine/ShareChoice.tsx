import { Chips } from '@/foundation/ui/Chips';
import { useI18n } from '@/i18n/engine';
import { Line } from './parts';

export interface Share {
  hands: number;
  mult: number;
}

interface ShareChoiceProps {
  /** Highest allowed value of each. */
  most: Share;
  share: Share;
  onChange: (share: Share) => void;
}

export const upTo = (most: number, sign = '') =>
  Array.from({ length: most }, (_, at) => ({ value: at + 1, text: `${sign}${at + 1}` }));

/** Lets a member choose how often they pay and receive (`hands`), and how many contributions at a time (`mult`). */
export function ShareChoice({ most, share, onChange }: ShareChoiceProps) {
  const { t } = useI18n();
  return (
    <>
      {most.hands > 1 && (
        <Chips
          label={t.tnHandsLabel}
          options={upTo(most.hands)}
          value={share.hands}
          onChange={(hands) => onChange({ ...share, hands })}
        />
      )}
      {most.mult > 1 && (
        <Chips
          label={t.tnMultLabel}
          options={upTo(most.mult, '×')}
          value={share.mult}
          onChange={(mult) => onChange({ ...share, mult })}
        />
      )}
      <Line>{t.tnShareLine(share.hands, share.mult)}</Line>
    </>
  );
}
