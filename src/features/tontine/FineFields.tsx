/** Form fields for the fines of a tontine, used for a new one and for a change of its rules. */
import { Chips } from '@/foundation/ui/Chips';
import { useI18n } from '@/i18n/engine';
import { DigitsField } from './DigitsField';
import { type FinesDraft, fineRange, GRACE_HOURS, MEETING_FINE } from './rules';

interface FineFieldsProps {
  draft: FinesDraft;
  /** The contribution, which a fine can't exceed. */
  amount: number;
  onChange: (draft: FinesDraft) => void;
}

export function FineFields({ draft, amount, onChange }: FineFieldsProps) {
  const { t } = useI18n();
  const change = (changes: Partial<FinesDraft>) => onChange({ ...draft, ...changes });
  return (
    <>
      <Chips
        label={t.tnFine}
        options={[
          { value: 'none', text: t.tnFineNone },
          { value: 'fixed', text: t.tnFineFixed },
          { value: 'percent', text: t.tnFinePercent },
        ]}
        value={draft.mode}
        onChange={(mode) => change({ mode })}
      />
      {draft.mode !== 'none' && (
        <>
          <DigitsField
            label={draft.mode === 'fixed' ? t.tnFineValueFixed : t.tnFineValuePct}
            value={draft.value}
            onChange={(value) => change({ value })}
            range={fineRange(draft.mode, amount)}
            maxDigits={6}
          />
          <DigitsField
            label={t.tnGrace}
            value={draft.grace}
            onChange={(grace) => change({ grace })}
            range={GRACE_HOURS}
          />
        </>
      )}
      <DigitsField
        label={t.tnFineAbsent}
        value={draft.absent}
        onChange={(absent) => change({ absent })}
        range={MEETING_FINE}
      />
      <DigitsField
        label={t.tnFineLateMeet}
        value={draft.late}
        onChange={(late) => change({ late })}
        range={MEETING_FINE}
      />
    </>
  );
}
