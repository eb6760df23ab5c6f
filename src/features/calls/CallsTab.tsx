/** The calls tab: the call log, calling back, and creating call links. */
import { router, useFocusEffect } from 'expo-router';
import { useCallback, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { attempt, confirm, showAlert } from '@/foundation/alerts';
import { useOneAtATime } from '@/foundation/timing/useOneAtATime';
import { usePagedList } from '@/foundation/timing/usePagedList';
import { EmptyState } from '@/foundation/ui/EmptyState';
import { FixedHeightList } from '@/foundation/ui/FixedHeightList';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Box, IconButton, Tap } from '@/foundation/ui/kit';
import { LoadError } from '@/foundation/ui/LoadError';
import { shareText } from '@/foundation/ui/share';
import { Sheet } from '@/foundation/ui/sheets';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import { useLast } from '@/foundation/ui/useLast';
import { useI18n } from '@/i18n/engine';
import { newFileKey } from '@/keys/lockedFile';
import { CALLS_AT_A_TIME, clearCalls, createCallLink, hideCalls, myCalls } from '@/messaging/chatService';
import { onCallMessage } from '@/messaging/list/chatList';
import { appState } from '@/platform/appState';
import { useSession } from '@/session/SessionProvider';
import { inCall, onActiveCall } from './activeCall';
import { CALL_ROW, CallRow } from './CallRow';
import { callLinkUrl } from './callLinks';
import { type CallLogEntry, entryName } from './callLog';
import { markCallsSeen } from './missedCalls';
import { placeCall } from './placeCall';

const loadCalls = async (known: readonly CallLogEntry[]) => (await myCalls(known.length)) as unknown as CallLogEntry[];
const keyOf = ({ id }: CallLogEntry) => id;
/** A recycled row rerenders little if its new call has the same type of avatar. */
const avatarKindOf = ({ photo_path, is_group }: CallLogEntry) => (photo_path ? 'photo' : is_group ? 'group' : 'letter');
const Line = () => <Box style={styles.line} />;

export function CallsTab() {
  const { t } = useI18n();
  const myId = useSession().user?.id ?? '';
  const log = usePagedList(loadCalls, CALLS_AT_A_TIME);
  const { rows: entries, failed: hasFailed, load } = log;
  const [held, setHeld] = useState<CallLogEntry | null>(null);
  const [isMenuOpen, setMenuOpen] = useState(false);
  const { busy: isLinking, run } = useOneAtATime();

  useFocusEffect(
    useCallback(() => {
      markCallsSeen();
      // Calls come in and end while the list is open: in the background, on other devices, or in the small window.
      const refresh = () => {
        if (appState.appPhase() !== 'active') return;
        markCallsSeen();
        load();
      };
      const stops = [onCallMessage(refresh), onActiveCall(() => inCall() || refresh()), appState.onAppPhase(refresh)];
      return () => {
        for (const stop of stops) stop();
        // Calls that came in while the list was open count as seen too.
        markCallsSeen();
      };
    }, [load]),
  );

  const open = useCallback(
    ({ conversation_id: id }: CallLogEntry) => router.push({ pathname: '/chat/[id]', params: { id } }),
    [],
  );
  const call = useCallback(
    (entry: CallLogEntry, video: boolean) => {
      placeCall(entry.conversation_id, video, entryName(entry), t).catch(() => showAlert('', t.callFailed));
    },
    [t],
  );

  const renderRow = useCallback(
    (entry: CallLogEntry) => <CallRow entry={entry} myId={myId} onOpen={open} onCall={call} onMenu={setHeld} />,
    [myId, open, call],
  );

  async function remove({ id }: CallLogEntry) {
    log.remove(id);
    if (!(await attempt(t, () => hideCalls([id])))) load();
  }
  async function clear() {
    log.clear();
    await attempt(t, clearCalls);
    load();
  }
  const askToClear = () =>
    confirm(t, { title: t.clearCallLog, message: t.clearCallLogSure, action: t.clear, onConfirm: clear });

  const makeLink = () =>
    run(async () => {
      const code = await createCallLink(true).catch(() => null);
      if (!code) return showAlert('', t.actionFailed);
      const k = newFileKey();
      const link = callLinkUrl(code, k);
      showAlert(t.callLink, link, [
        { text: t.shareCallLink, onPress: () => shareText(`${t.joinMyCall}\n${link}`, t) },
        {
          text: t.joinCall,
          onPress: () => router.push({ pathname: '/l/[code]', params: { code, k } }),
        },
        { text: t.cancel, style: 'cancel' },
      ]);
    });

  const isLoading = !entries && !hasFailed;
  return (
    <SafeAreaView style={styles.tab} edges={['top']}>
      <View style={styles.column}>
        <View style={styles.bar}>
          <Text role="heading" style={styles.title}>
            {t.tabCalls}
          </Text>
          {!!entries?.length && <IconButton icon="more" label={t.more} onPress={() => setMenuOpen(true)} />}
        </View>
        {isLoading ? (
          <ActivityIndicator style={styles.spinner} color={colors.primary} />
        ) : (
          <FixedHeightList
            data={entries ?? []}
            keyOf={keyOf}
            typeOf={avatarKindOf}
            rowHeight={CALL_ROW}
            renderRow={renderRow}
            Separator={Line}
            header={
              <Tap
                role="button"
                aria-busy={isLinking}
                onPress={makeLink}
                style={({ pressed }) => [styles.link, pressed && styles.pressed]}
              >
                <View style={styles.badge}>
                  {isLinking ? (
                    <ActivityIndicator color={colors.primary} />
                  ) : (
                    <Icon name="link" size={24} color={colors.primary} />
                  )}
                </View>
                <View style={styles.linkTexts}>
                  <Text style={styles.linkTitle}>{t.createCallLink}</Text>
                  <Text style={styles.linkHint}>{t.createCallLinkHint}</Text>
                </View>
              </Tap>
            }
            empty={<EmptyState icon="phone" text={hasFailed ? t.loadError : t.noCallsYet} />}
            footer={
              log.moreFailed ? (
                <LoadError onRetry={log.loadMore} />
              ) : log.busy ? (
                <ActivityIndicator color={colors.primary} />
              ) : null
            }
            onRefresh={load}
            // After a failure, each scroll step would ask again.
            onEndReached={log.moreFailed ? undefined : log.loadMore}
          />
        )}
      </View>
      <Sheet
        visible={isMenuOpen}
        onClose={() => setMenuOpen(false)}
        options={[
          { icon: 'phone', label: t.callSettings, onPress: () => router.push('/settings/calls') },
          { icon: 'trash', label: t.clearCallLog, danger: true, onPress: askToClear },
        ]}
      />
      <EntryMenu entry={held} onClose={() => setHeld(null)} onOpen={open} onCall={call} onRemove={remove} />
    </SafeAreaView>
  );
}

interface EntryMenuProps {
  entry: CallLogEntry | null;
  onClose: () => void;
  onOpen: (entry: CallLogEntry) => void;
  onCall: (entry: CallLogEntry, video: boolean) => void;
  onRemove: (entry: CallLogEntry) => void;
}

function EntryMenu({ entry: held, onClose, onOpen, onCall, onRemove }: EntryMenuProps) {
  const { t } = useI18n();
  // Keeps the texts during the closing animation.
  const entry = useLast(held);
  if (!entry) return null;
  const more = [
    { icon: 'phone' as const, label: t.voiceCall, onPress: () => onCall(entry, false) },
    { icon: 'video' as const, label: t.videoCall, onPress: () => onCall(entry, true) },
    { icon: 'chat' as const, label: t.openChat, onPress: () => onOpen(entry) },
  ];
  return (
    <Sheet
      visible={!!held}
      onClose={onClose}
      title={entryName(entry)}
      options={[
        ...(entry.invited ? [] : more),
        { icon: 'trash', label: t.removeFromCallLog, danger: true, onPress: () => onRemove(entry) },
      ]}
    />
  );
}

const styles = StyleSheet.create({
  tab: { flex: 1, backgroundColor: colors.ground },
  column: { flex: 1, width: '100%', maxWidth: 720, alignSelf: 'center' },
  bar: { flexDirection: 'row', alignItems: 'center', minHeight: 59, paddingStart: 16, paddingEnd: 6 },
  title: { flex: 1, fontFamily: fonts.display, fontSize: fs(26), color: colors.ink },
  // Aligned with the call rows below.
  link: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 13,
    minHeight: CALL_ROW,
    paddingHorizontal: 16,
    paddingVertical: space(2),
    outlineOffset: -2,
  },
  pressed: { backgroundColor: colors.lineSoft },
  badge: {
    width: 50,
    height: 50,
    borderRadius: 25,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.tint,
  },
  linkTexts: { flex: 1, gap: 3, alignItems: 'flex-start' },
  linkTitle: { fontFamily: fonts.bodyBold, fontSize: fs(16.5), lineHeight: fs(22), color: colors.ink },
  linkHint: { fontFamily: fonts.body, fontSize: fs(14), lineHeight: fs(19), color: colors.muted },
  line: { height: StyleSheet.hairlineWidth, marginStart: 16 + 50 + 13, backgroundColor: colors.lineSoft },
  spinner: { marginTop: space(10) },
});
