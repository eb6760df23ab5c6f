import { ActivityIndicator, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { Icon, type IconName } from '@/foundation/ui/icons/Icon';
import { Tap } from '@/foundation/ui/kit';
import { fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { CALL, LOW } from '../look';

const STATES = {
  denied: { icon: 'block', text: 'hostDeniedYou' },
  locked: { icon: 'lock', text: 'callLockedNoJoin' },
  removed: { icon: 'block', text: 'removedFromCall' },
  ended: { icon: 'block', text: 'callEndedByHost' },
} as const;

interface LobbyProps {
  title: string;
  video: boolean;
  /** The answer to the user's request to join: "waiting" or the reason for a refusal. */
  state: string;
  onLeave: () => void;
}

/** Shown while the user waits for the host of a call, or can't join it. */
export function Lobby({ title, video, state, onLeave }: LobbyProps) {
  const { t } = useI18n();
  const isWaiting = state === 'waiting';
  const { icon, text } = STATES[Object.hasOwn(STATES, state) ? (state as keyof typeof STATES) : 'ended'];
  return (
    <SafeAreaView style={styles.lobby}>
      <View style={styles.middle}>
        <LinkBadge icon={isWaiting ? (video ? 'video' : 'phone') : icon} />
        <Text role="heading" numberOfLines={2} style={styles.title}>
          {title}
        </Text>
        <Text role="alert" aria-live="polite" style={styles.text}>
          {isWaiting ? t.waitingForHost : t[text]}
        </Text>
        {isWaiting && <ActivityIndicator color={CALL.ink} />}
      </View>
      <Tap role="button" onPress={onLeave} style={({ pressed }) => [styles.leave, pressed && styles.pressed]}>
        <Icon name={isWaiting ? 'phoneOff' : 'back'} size={20} color={CALL.ink} />
        <Text style={styles.leaveLabel}>{isWaiting ? t.cancel : t.back}</Text>
      </Tap>
    </SafeAreaView>
  );
}

export function LinkBadge({ icon }: { icon: IconName }) {
  if (useWindowDimensions().height < LOW) return null;
  return (
    <View style={styles.badge}>
      <Icon name={icon} size={44} color={CALL.ink} />
    </View>
  );
}

const styles = StyleSheet.create({
  lobby: { flex: 1, alignItems: 'center', backgroundColor: CALL.forest, paddingHorizontal: space(6) },
  middle: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: space(4), maxWidth: 480 },
  badge: {
    width: 104,
    height: 104,
    borderRadius: 52,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: 'rgba(255,255,255,0.14)',
  },
  title: { fontFamily: fonts.display, fontSize: fs(26), lineHeight: fs(33), color: CALL.ink, textAlign: 'center' },
  text: { fontFamily: fonts.bodyMedium, fontSize: fs(17), lineHeight: fs(24), color: CALL.ink, textAlign: 'center' },
  leave: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space(2),
    minHeight: 52,
    marginBottom: space(6),
    paddingHorizontal: space(7),
    borderRadius: radius.pill,
    backgroundColor: 'rgba(255,255,255,0.16)',
  },
  pressed: { opacity: 0.75 },
  leaveLabel: { fontFamily: fonts.bodyBold, fontSize: fs(16), color: CALL.ink },
});
