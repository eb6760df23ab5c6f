import { useCallback, useEffect, useRef, useState } from 'react';
import { errorText } from '@/foundation/errors';
import { useI18n } from '@/i18n/engine';
import { say } from '../kit';
import { type BadgeCandidateRow, badgeFind } from './badgeService';

const SHORTEST = 3;
/** Each look-up of people goes into the journal, so letters typed in one go are one. */
const TYPING_MS = 300;

/** Finds people by what is typed. A late answer to an earlier text is dropped. */
export function useBadgeSearch() {
  const { t } = useI18n();
  const [text, setText] = useState('');
  const [found, setFound] = useState<{ query: string; rows: BadgeCandidateRow[] }>();
  const query = text.trim();
  const latest = useRef('');

  const look = useCallback(async () => {
    const asked = latest.current;
    if (asked.length < SHORTEST) return;
    try {
      const rows = await badgeFind(asked);
      if (asked === latest.current) setFound({ query: asked, rows });
    } catch (error) {
      if (asked === latest.current) say(t.admFailed(errorText(error)));
    }
  }, [t]);
  useEffect(() => {
    latest.current = query;
    const timer = setTimeout(look, TYPING_MS);
    return () => clearTimeout(timer);
  }, [query, look]);

  // The rows stay while more is typed.
  return { text, setText, rows: query.length < SHORTEST ? undefined : found?.rows, searchAgain: look };
}
