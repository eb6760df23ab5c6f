import { useCallback, useEffect, useRef, useState } from 'react';
import { errorText } from '@/foundation/errors';
import { useI18n } from '@/i18n/engine';
import { say } from '../kit';
import { type BadgeCandidateRow, badgeFind } from './badgeService';

const SHORTEST = 3;

/** Searches people while the user types. Late responses to an earlier text are dropped. */
export function useBadgeSearch() {
  const { t } = useI18n();
  const [text, setText] = useState('');
  const [rows, setRows] = useState<BadgeCandidateRow[]>();
  const query = text.trim();
  const latest = useRef('');

  const searchAgain = useCallback(async () => {
    const asked = latest.current;
    if (asked.length < SHORTEST) {
      setRows(undefined);
      return;
    }
    try {
      const found = await badgeFind(asked);
      if (asked === latest.current) setRows(found);
    } catch (error) {
      if (asked === latest.current) say(t.admFailed(errorText(error)));
    }
  }, [t]);
  useEffect(() => {
    latest.current = query;
    searchAgain();
  }, [query, searchAgain]);

  return { text, setText, rows, searchAgain };
}
