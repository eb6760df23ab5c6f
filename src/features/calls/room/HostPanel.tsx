/** The sheet with which hosts run a group call: admit, mute and remove people, lock the call, or end it for everyone. */
import { type ReactNode, useState } from 'react';
import { ActivityIndicator, ScrollView, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { Avatar } from '@/features/people';
import { confirm } from '@/foundation/alerts';
import { useAttempt } from '@/foundation/timing/useAttempt';
import { AppWindow } from '@/foundation/ui/AppWindow';
import { Icon } from '@/foundation/ui/icons/Icon';
import { IconButton, SwitchMark, Tap } from '@/foundation/ui/kit';
import { motion } from '@/foundation/ui/motion';
import { Sheet, type SheetOption } from '@/foundation/ui/sheets';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useLast } from '@/foundation/ui/useLast';
import { useI18n } from '@/i18n/engine';
import type { HostControls } from './hostControls';
import { OVER } from './look';

interface PanelMember {
  /** A user id. */
  id: string;
  name: string;
  micOn: boolean;
  /** Their phone has joined the room, but they haven't answered. */
  rings: boolean;
}

/** What this host may do to this member. Only the owner can demote or remove a co-host, and nobody can remove the owner. */
export function memberRights(member: PanelMember, hc: Pick<HostControls, 'owner' | 'hosts' | 'hands'>, myId: string) {
  const isOwner = !!hc.owner && hc.owner === myId;
  const isCoHost = hc.hosts.includes(member.id);
  return {
    mute: member.micOn,
    lower: hc.hands.some(({ id }) => id === member.id),
    demote: isCoHost && isOwner,
    promote: !isCoHost && member.id !== hc.owner,
    remove: member.id !== hc.owner && (isOwner || !isCoHost),
  };
}

interface HostPanelProps {
  visible: boolean;
  onClose: () => void;
  hc: HostControls;
  /** The others in the room. */
  members: readonly PanelMember[];
  myId: string;
}

export function HostPanel({ visible, onClose, hc, members, myId }: HostPanelProps) {
  const { t } = useI18n();
  const { height } = useWindowDimensions();
  const insets = useSafeAreaInsets();
  const { busy, run } = useAttempt(t);
  const [chosenId, setChosenId] = useState<string | null>(null);
  const ringing = members.filter(({ rings }) => rings);
  const chosen = useLast(members.find(({ id }) => id === chosenId) ?? null);

  const ask = (question: string, yes: string, work: () => Promise<void>) =>
    confirm(t, { message: question, action: yes, onConfirm: () => run(work) });

  function optionsFor(member: PanelMember): SheetOption[] {
    const { id, name } = member;
    const may = memberRights(member, hc, myId);
    const act = (action: Parameters<HostControls['act']>[0]) => () => run(() => hc.act(action, id));
    const all: [boolean, SheetOption][] = [
      [may.mute, { icon: 'micOff', label: t.muteThem, onPress: act('mute') }],
      [may.lower, { icon: 'arrowDown', label: t.lowerTheirHand, onPress: act('lower_hand') }],
      [may.demote, { icon: 'shield', label: t.removeCoHost, onPress: act('demote') }],
      [may.promote, { icon: 'shield', label: t.makeCoHost, onPress: act('promote') }],
      [
        may.remove,
        {
          icon: 'block',
          label: t.removeFromCall,
          danger: true,
          onPress: () => ask(t.removeFromCallConfirm(name), t.removeFromCall, () => hc.act('remove', id)),
        },
      ],
    ];
    return all.filter(([isAllowed]) => isAllowed).map(([, option]) => option);
  }

  function memberRow(member: PanelMember) {
    const { id, name, micOn, rings } = member;
    const role = id === hc.owner ? t.hostLabel : hc.hosts.includes(id) ? t.coHostLabel : '';
    const isUp = hc.hands.some((hand) => hand.id === id);
    return (
      <Tap
        key={id}
        role="button"
        aria-label={[name, role, isUp && t.handRaised, rings ? t.ringing : !micOn && t.muted]
          .filter(Boolean)
          .join(', ')}
        onPress={() => setChosenId(id)}
        style={({ pressed }) => [styles.row, pressed && styles.pressed]}
      >
        <Avatar id={id} name={name} size={40} />
        <View style={styles.texts}>
          <Text numberOfLines={1} style={styles.name}>
            {name}
          </Text>
          {!!role && <Text style={styles.role}>{role}</Text>}
        </View>
        {isUp && <Text style={styles.hand}>✋</Text>}
        {!rings && <Icon name={micOn ? 'mic' : 'micOff'} size={20} color={micOn ? colors.forest : colors.muted} />}
        <Icon name="more" size={20} color={colors.muted} strokeWidth={2.8} />
      </Tap>
    );
  }

  return (
    <>
      {visible && (
        <AppWindow
          transparent
          statusBarTranslucent
          navigationBarTranslucent
          animationType={motion('slide')}
          onRequestClose={onClose}
        >
          <View style={styles.window}>
            <View style={[styles.panel, { maxHeight: 0.88 * height, paddingBottom: insets.bottom + space(2) }]}>
              <View style={styles.head}>
                <IconButton icon="close" label={t.close} onPress={onClose} />
                <Text role="heading" style={styles.title}>
                  {t.hostControls}
                </Text>
                <View style={styles.busy}>{busy && <ActivityIndicator color={colors.primary} />}</View>
              </View>
              <ScrollView contentContainerStyle={styles.body}>
                <Section title={t.waitingRoom}>
                  {hc.waiting.length > 1 && <Small label={t.admitAll} onPress={() => run(hc.admitAll)} />}
                </Section>
                {hc.waiting.length === 0 && <Text style={styles.empty}>{t.noOneWaiting}</Text>}
                {hc.waiting.map(({ user_id: id, name }) => (
                  <View key={id} role="group" aria-label={t.wantsToJoin(name)} style={[styles.row, styles.guest]}>
                    <Avatar id={id} name={name} size={40} />
                    <Text numberOfLines={2} style={[styles.texts, styles.name, styles.guestName]}>
                      {name}
                    </Text>
                    <View style={styles.answers}>
                      <Small label={t.deny} onPress={() => run(() => hc.deny(id))} />
                      <Small isFilled label={t.admit} onPress={() => run(() => hc.admit(id))} />
                    </View>
                  </View>
                ))}
                {hc.hands.length > 0 && <Section title={t.raisedHands} />}
                {hc.hands.map(({ id, name }, index) => (
                  <View key={id} role="group" aria-label={t.handRaisedBy(name)} style={styles.row}>
                    <Text style={styles.role}>{`${index + 1}.`}</Text>
                    <Text style={styles.hand}>✋</Text>
                    <Text numberOfLines={1} style={[styles.texts, styles.name]}>
                      {name}
                    </Text>
                    <Small label={t.lowerTheirHand} onPress={() => run(() => hc.act('lower_hand', id))} />
                  </View>
                ))}
                <Section title={t.inTheCall}>
                  {members.some(({ micOn }) => micOn) && (
                    <Small label={t.muteAll} onPress={() => run(() => hc.act('mute_all'))} />
                  )}
                </Section>
                {members.filter(({ rings }) => !rings).map(memberRow)}
                {ringing.length > 0 && <Section title={t.ringing} />}
                {ringing.map(memberRow)}
                <Tap
                  role="switch"
                  aria-label={t.lockCall}
                  aria-checked={hc.locked}
                  onPress={() => run(() => hc.act(hc.locked ? 'unlock' : 'lock'))}
                  style={({ pressed }) => [styles.row, styles.lock, pressed && styles.pressed]}
                >
                  <Icon name="lock" size={20} color={colors.primary} />
                  <Text style={[styles.texts, styles.name]}>{hc.locked ? t.unlockCall : t.lockCall}</Text>
                  <SwitchMark on={hc.locked} />
                </Tap>
                <Tap
                  role="button"
                  onPress={() => ask(t.endForAllConfirm, t.endForAll, () => hc.act('end'))}
                  style={({ pressed }) => [styles.end, pressed && styles.faded]}
                >
                  <Icon name="phoneOff" size={20} color={OVER.ink} />
                  <Text style={styles.endLabel}>{t.endForAll}</Text>
                </Tap>
              </ScrollView>
            </View>
          </View>
        </AppWindow>
      )}
      <Sheet
        visible={visible && members.some(({ id }) => id === chosenId)}
        onClose={() => setChosenId(null)}
        title={chosen?.name}
        options={chosen ? optionsFor(chosen) : []}
      />
    </>
  );
}

const Section = ({ title, children }: { title: string; children?: ReactNode }) => (
  <View style={styles.section}>
    <Text role="heading" style={styles.heading}>
      {title}
    </Text>
    {children}
  </View>
);

const Small = ({ label, onPress, isFilled }: { label: string; onPress: () => void; isFilled?: boolean }) => (
  <Tap
    role="button"
    onPress={onPress}
    hitSlop={4}
    style={({ pressed }) => [styles.small, isFilled && styles.filled, pressed && styles.faded]}
  >
    <Text style={[styles.smallLabel, isFilled && styles.onFill]}>{label}</Text>
  </Tap>
);

const styles = StyleSheet.create({
  window: { flex: 1, justifyContent: 'flex-end', alignItems: 'center', backgroundColor: colors.overlay },
  panel: {
    width: '100%',
    maxWidth: 560,
    backgroundColor: colors.surface,
    borderTopLeftRadius: radius.xl,
    borderTopRightRadius: radius.xl,
    overflow: 'hidden',
  },
  head: { flexDirection: 'row', alignItems: 'center', padding: space(2) },
  title: { flex: 1, fontFamily: fonts.display, fontSize: fs(19), color: colors.ink, textAlign: 'center' },
  busy: { width: 44 },
  body: { paddingBottom: space(3) },
  section: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    minHeight: 44,
    paddingHorizontal: space(5),
    paddingTop: space(2),
  },
  heading: { fontFamily: fonts.bodyBold, fontSize: fs(13), color: colors.muted, textTransform: 'uppercase' },
  empty: { fontFamily: fonts.body, fontSize: fs(15), color: colors.muted, paddingHorizontal: space(5) },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space(3),
    minHeight: 56,
    paddingHorizontal: space(5),
    paddingVertical: space(2),
    outlineOffset: -2,
  },
  // On small screens, long answers get a line of their own, so that the host can read who waits.
  guest: { flexWrap: 'wrap' },
  guestName: { minWidth: fs(100) },
  answers: { flexDirection: 'row', gap: space(3), marginStart: 'auto' },
  pressed: { backgroundColor: colors.lineSoft },
  faded: { opacity: 0.7 },
  texts: { flex: 1 },
  name: { fontFamily: fonts.bodySemi, fontSize: fs(16), color: colors.ink },
  role: { fontFamily: fonts.body, fontSize: fs(13), color: colors.muted },
  hand: { fontFamily: fonts.body, fontSize: 20, color: colors.ink },
  small: {
    minHeight: 36,
    justifyContent: 'center',
    borderRadius: radius.pill,
    borderWidth: 1,
    borderColor: colors.primary,
    paddingHorizontal: space(3.5),
  },
  filled: { backgroundColor: colors.primary },
  smallLabel: { fontFamily: fonts.bodyBold, fontSize: fs(14), color: colors.primary },
  onFill: { color: colors.white },
  lock: { marginTop: space(3), borderTopWidth: 1, borderColor: colors.line },
  end: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space(2),
    minHeight: 52,
    marginHorizontal: space(5),
    marginTop: space(3),
    borderRadius: radius.lg,
    backgroundColor: OVER.red,
  },
  endLabel: { fontFamily: fonts.bodyBold, fontSize: fs(16), color: OVER.ink },
});
