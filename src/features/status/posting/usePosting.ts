import { useRef, useState } from 'react';
import { showAlert } from '@/foundation/alerts';
import { useLeave } from '@/foundation/links/useLeave';
import { useI18n } from '@/i18n/engine';
import { groupAudience, personalAudience, postStatus, type StatusContent, type StatusMedium } from '../service';
import { whyNotPosted } from './whyNotPosted';

/** Posts one status to the group, or without a group to the user's own audience. Then closes the screen. */
export function usePosting(myId: string, group: string | undefined) {
  const { t, lang } = useI18n();
  const running = useRef(false);
  const leave = useLeave();
  const [busy, setBusy] = useState(false);

  /**
   * `medium` is the recording of a voice status. If posting fails, the screen stays open with its content. Resolves to
   * whether the status was posted.
   */
  const post = async (content: StatusContent, medium?: StatusMedium): Promise<boolean> => {
    if (running.current) return false;
    running.current = true;
    setBusy(true);
    try {
      const audience = group ? await groupAudience(group, myId) : await personalAudience();
      await postStatus(medium ? 'video' : 'text', content, audience, medium, undefined, group);
      // Stays busy until the screen has closed.
      leave();
      return true;
    } catch (error) {
      showAlert('', whyNotPosted(error, t, lang));
      running.current = false;
      setBusy(false);
      return false;
    }
  };
  return { busy, post };
}
