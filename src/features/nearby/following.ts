/** Tells the backend when the user has come to another area. Only the open screen does so. */
import { useFocusEffect } from 'expo-router';
import { useCallback } from 'react';
import { hasPermission } from '@/foundation/ui/permissions';
import { useI18n } from '@/i18n/engine';
import { appState } from '@/platform/appState';
import { position } from '@/platform/position';
import type { Place } from '@/platform/types';
import { coarseCell, forgetOffset } from './area';
import { nearbyMove, nearbySet } from './nearbyService';
import { tellProblem } from './problems';
import type { Nearby } from './status';

const EVERY_MS = 600_000;

/** The area that the backend knows. Movements within it are not sent. */
let lastCell = '';

/** After it was asked to delete the area, whether it did or not. */
export const forgetArea = () => {
  lastCell = '';
};

/** Begins an hour; gives its end. */
export async function showMe(place: Place): Promise<number> {
  forgetOffset();
  const cell = coarseCell(place);
  const until = await nearbySet(cell);
  lastCell = cell;
  return until;
}

export function useFollowing(isVisible: boolean, nearby: Nearby): void {
  const { t } = useI18n();
  const { refresh, note } = nearby;
  useFocusEffect(
    useCallback(() => {
      let isOver = false;
      refresh().catch(() => {});
      const follow = async () => {
        // A tab that lies behind others goes on, and nobody looks at it.
        if (appState.appPhase() !== 'active' || !(await hasPermission('location'))) return;
        const place = await position.rough().catch(() => null);
        if (isOver || !place) return;
        const cell = coarseCell(place);
        if (cell === lastCell) return;
        try {
          const visibleUntil = await nearbyMove(cell);
          lastCell = cell;
          if (!isOver) note({ enabled: true, visibleUntil });
        } catch (error) {
          if (!isOver) tellProblem(error, { note }, t, true);
        }
      };
      if (isVisible) follow();
      const timer = isVisible ? setInterval(follow, EVERY_MS) : undefined;
      return () => {
        isOver = true;
        clearInterval(timer);
      };
    }, [isVisible, refresh, note, t]),
  );
}
