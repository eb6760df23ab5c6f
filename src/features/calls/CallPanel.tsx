/** Shown while a call's media room isn't: name, status, and the buttons to answer, decline or hang up. */
import type { ReactElement, Ref } from 'react';
import { StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { Icon, type IconName } from '@/foundation/ui/icons/Icon';
import { Tap } from '@/foundation/ui/kit';
import { takeFocus } from '@/foundation/ui/kit/keys';
import { Spoken } from '@/foundation/ui/Spoken';
import { fonts, fs, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { listed } from '@/i18n/listed';
import { type CallState, statusText } from './callState';
import { CALL, LOW } from './look';

interface RoundProps {
  color: string;
  icon: IconName;
  label: string;
  onPress: () => void;
  ref?: Ref<View>;
}

const Round = ({ color, icon, label, onPress, ref }: RoundProps) => (
  <View style={styles.round}>
    <Tap
      ref={ref}
      role="button"
      aria-label={label}
      onPress={onPress}
      style={({ pressed }) => [styles.circle, { backgroundColor: color }, pressed && styles.pressed]}
    >
      <Icon name={icon} size={32} color={CALL.ink} />
    </Tap>
    <Text aria-hidden numberOfLines={2} style={styles.label}>
      {label}
    </Text>
  </View>
);

interface CallPanelProps {
  state: CallState;
  video: boolean;
  title: string;
  avatar: ReactElement;
  /** The caller's name in a group call, otherwise empty. */
  groupCaller: string;
  onAnswer: () => void;
  onDecline: () => void;
  onHangUp: () => void;
}

export function CallPanel({ state, video, title, avatar, groupCaller, onAnswer, onDecline, onHangUp }: CallPanelProps) {
  const { t, lang } = useI18n();
  const isLow = useWindowDimensions().height < LOW;
  const { phase } = state;
  const status = phase === 'incoming' && groupCaller ? t.callingFromGroup(groupCaller) : t[statusText(state)];
  return (
    <SafeAreaView style={styles.panel} edges={['top', 'bottom']}>
      <Spoken text={listed([title, status].filter(Boolean), lang)} />
      <Text style={styles.kind}>{video ? t.videoCall : t.voiceCall}</Text>
      <View style={[styles.who, isLow && styles.beside]}>
        {avatar}
        <View style={[styles.words, isLow && styles.wordsBeside]}>
          <Text role="heading" numberOfLines={2} style={styles.title}>
            {title}
          </Text>
          <Text style={styles.status}>{status}</Text>
        </View>
      </View>
      <View style={styles.buttons}>
        {phase === 'incoming' && (
          <>
            <Round color={CALL.red} icon="phoneOff" label={t.decline} onPress={onDecline} />
            <Round
              ref={takeFocus}
              color={CALL.green}
              icon={video ? 'video' : 'phone'}
              label={t.answer}
              onPress={onAnswer}
            />
          </>
        )}
        {(phase === 'calling' || phase === 'in') && (
          <Round color={CALL.red} icon="phoneOff" label={t.hangUp} onPress={onHangUp} />
        )}
      </View>
    </SafeAreaView>
  );
}

/** The status of a minimised call. */
export const SmallCallPanel = ({ status }: { status: string }) => (
  <View style={[styles.panel, styles.small]}>
    <Spoken text={status} />
    <Text style={[styles.status, styles.smallStatus]}>{status}</Text>
  </View>
);

const styles = StyleSheet.create({
  small: { justifyContent: 'center', paddingHorizontal: space(1) },
  // The longest reason for an end must fit.
  smallStatus: { fontSize: fs(13), lineHeight: fs(16) },
  panel: { ...StyleSheet.absoluteFill, alignItems: 'center', paddingHorizontal: space(6) },
  kind: { marginTop: space(6), fontFamily: fonts.bodySemi, fontSize: fs(15), color: CALL.soft },
  who: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: space(6), maxWidth: 480 },
  beside: { flexDirection: 'row', gap: space(5) },
  words: { alignItems: 'center', gap: space(3) },
  wordsBeside: { flexShrink: 1 },
  title: {
    fontFamily: fonts.display,
    fontSize: fs(30),
    lineHeight: fs(37),
    color: CALL.ink,
    textAlign: 'center',
  },
  status: { fontFamily: fonts.bodyMedium, fontSize: fs(17), lineHeight: fs(24), color: CALL.soft, textAlign: 'center' },
  // The fixed height keeps the layout from jumping when the buttons disappear.
  buttons: {
    flexDirection: 'row',
    justifyContent: 'space-evenly',
    width: '100%',
    maxWidth: 400,
    minHeight: 112 + fs(20),
    marginBottom: space(4),
  },
  round: { alignItems: 'center', gap: space(2.5), width: 120 },
  circle: { width: 76, height: 76, borderRadius: 38, alignItems: 'center', justifyContent: 'center' },
  pressed: { opacity: 0.8 },
  label: { fontFamily: fonts.bodySemi, fontSize: fs(15), lineHeight: fs(20), color: CALL.ink, textAlign: 'center' },
});
