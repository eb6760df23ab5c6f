/** Screen of one tontine: the current round, the user's dues, who has paid, and what the creator can change. */
import { router, useFocusEffect, useNavigation } from 'expo-router';
import { useCallback } from 'react';
import { ActivityIndicator } from 'react-native';
import { isRefused } from '@/features/wallet';
import { showAlert } from '@/foundation/alerts';
import { goBack } from '@/foundation/links/goBack';
import { useLoaded } from '@/foundation/timing/useLoaded';
import { useOneAtATime } from '@/foundation/timing/useOneAtATime';
import { EmptyState } from '@/foundation/ui/EmptyState';
import { IconButton } from '@/foundation/ui/kit';
import { LoadError } from '@/foundation/ui/LoadError';
import { SettingsPage } from '@/foundation/ui/SettingsPage';
import { colors } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { Block, Headline, Line, TestNotice } from '../parts';
import { titleOf, tontineErrorText } from '../texts';
import { tontineView } from '../tontines';
import { Activity } from './Activity';
import { Attendance } from './Attendance';
import { Dues } from './Dues';
import { Invitation } from './Invitation';
import { Members } from './Members';
import { MyShare } from './MyShare';
import { Payers } from './Payers';
import { Rounds } from './Rounds';
import { Rules } from './Rules';
import { Terms } from './Terms';
import { Turn } from './Turn';

const FRESHEN_MS = 15_000;

export function TontineScreen({ id }: { id: string }) {
  const { t } = useI18n();
  const navigation = useNavigation();
  const ask = useCallback(() => tontineView(id), [id]);
  const { value: view, failed, error: problem, load } = useLoaded(ask);
  const { busy, run } = useOneAtATime();
  useFocusEffect(
    useCallback(() => {
      let isLoading = false;
      const timer = setInterval(async () => {
        // On a slow network, the requests would pile up.
        if (isLoading) return;
        isLoading = true;
        await load();
        isLoading = false;
      }, FRESHEN_MS);
      return () => clearInterval(timer);
    }, [load]),
  );

  /** Runs a change and reloads the tontine. Shows an alert if the change fails, perhaps because others were quicker. */
  const change = (work: () => Promise<unknown>, then?: () => void) =>
    run(async () => {
      try {
        await work();
        if (then === goBack) {
          // The user may have left this screen while the request was running.
          if (navigation.isFocused()) goBack();
          return;
        }
        then?.();
      } catch (error) {
        showAlert('', tontineErrorText(error, t));
      }
      await load();
    });

  // The creator has removed the user, or they have left on another device.
  const isOut = failed && isRefused(problem);
  if (!view || isOut) {
    let content = <ActivityIndicator color={colors.primary} />;
    if (isOut) content = <EmptyState icon="alert" text={t.notInGroup} />;
    else if (failed) content = <LoadError text={t.tnErrGeneric} onRetry={load} />;
    return <SettingsPage title={failed ? t.tnTitle : '…'}>{content}</SettingsPage>;
  }

  const { tontine, me, members, rounds, current } = view;
  const open = rounds.find(({ status }) => status === 'open');
  const turn = open ?? rounds.find(({ status }) => status === 'pending');
  const parts = { view, busy, change };
  return (
    <SettingsPage
      title={titleOf(tontine)}
      onRefresh={load}
      actions={
        tontine.conversationId && (
          <IconButton
            icon="chat"
            label={t.tnChat}
            color={colors.ink}
            onPress={() => router.push(`/chat/${tontine.conversationId}`)}
          />
        )
      }
    >
      {tontine.test && <TestNotice />}
      <Terms {...{ tontine, members }} />
      {tontine.status === 'forming' && <Invitation {...parts} />}
      {tontine.status === 'active' && turn && <Turn {...{ view, round: turn }} />}
      <Dues {...{ view, busy, load }} />
      {tontine.status === 'active' && open && <Payers {...{ view, round: open, dues: current }} />}
      <MyShare {...parts} />
      {me.isOwner && (tontine.status === 'forming' || tontine.status === 'active') && <Rules {...parts} />}
      {me.isOwner && <Attendance {...parts} />}
      <Members {...parts} />
      {rounds.length > 0 && <Rounds {...{ rounds, myId: me.id }} />}
      <Activity tid={id} events={view.events} />
      <Block>
        <Headline>{t.tnHowTitle}</Headline>
        <Line>{t.tnHow}</Line>
      </Block>
    </SettingsPage>
  );
}
