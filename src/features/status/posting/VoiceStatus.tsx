import { useIsFocused } from 'expo-router';
import { StatusBar } from 'expo-status-bar';
import { useEffect, useRef, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { pauseVoice, playVoice, seekVoice, stopVoice, useVoiceState } from '@/bubbles/voice/player';
import { goBack } from '@/foundation/links/goBack';
import { Icon, type IconName } from '@/foundation/ui/icons/Icon';
import { IconButton, Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { smallText } from '@/i18n/smallText';
import { durationLabel } from '@/media/labels';
import { appState } from '@/platform/appState';
import { usePosting } from './usePosting';
import { type Clip, createVoiceClip, longestClip } from './voiceClip';

/** This screen is always dark, but the theme's green gets lighter in dark mode. So the colour is fixed. */
const FOREST = '#1F4A3C';
const RED = '#E5484D';

interface VoiceStatusProps {
  myId: string;
  /** Id of the group whose members will see the status. */
  group?: string;
}

/** Records a short voice status, which the user can listen to before posting. */
export function VoiceStatus({ myId, group }: VoiceStatusProps) {
  const { t, lang } = useI18n();
  const { busy, post } = usePosting(myId, group);
  const texts = useRef({ t, tooShort: '' });
  texts.current = { t, tooShort: smallText(lang, 'vsShort') };
  const [voice] = useState(() => createVoiceClip(() => texts.current));
  useEffect(() => voice.close, [voice]);
  // Recording stops when another screen, such as a call, or another app covers this one.
  const isFocused = useIsFocused();
  useEffect(() => {
    if (!isFocused) voice.stop();
    return appState.onAppPhase((phase) => phase === 'background' && voice.stop());
  }, [voice, isFocused]);
  const now = voice.view.use();
  const send = (clip: Clip) => post({ au: true }, { uri: clip.uri, width: 0, height: 0, durationMs: clip.ms });

  return (
    <SafeAreaView style={styles.screen}>
      <StatusBar style="light" />
      <View style={styles.column}>
        <View style={styles.bar}>
          {busy ? (
            <View style={styles.corner} />
          ) : (
            <IconButton icon="close" label={t.cancel} color={colors.white} onPress={goBack} />
          )}
          <Text role="heading" numberOfLines={1} style={styles.title}>
            {smallText(lang, 'vsTitle')}
          </Text>
          <View style={styles.corner} />
        </View>
        <View style={styles.stage}>
          <Text role="timer" style={styles.clock}>
            {now.phase === 'review'
              ? timeOf(now.clip.ms)
              : `${timeOf(now.phase === 'rec' ? now.ms : 0)} / ${timeOf(longestClip())}`}
          </Text>
          {now.phase === 'idle' && <Round icon="mic" label={smallText(lang, 'vsTap')} onPress={voice.start} />}
          {now.phase === 'rec' && <Round icon="pause" label={smallText(lang, 'vsStop')} onPress={voice.stop} isRed />}
          {now.phase === 'review' && <Listen uri={now.clip.uri} />}
          <Text aria-hidden style={styles.hint}>
            {now.phase === 'idle' && smallText(lang, 'vsTap')}
            {now.phase === 'rec' && smallText(lang, 'vsStop')}
          </Text>
        </View>
        <View style={styles.foot}>
          {now.phase === 'review' && (
            <>
              <Choice label={smallText(lang, 'vsAgain')} disabled={busy} onPress={voice.again} />
              <Choice label={smallText(lang, 'vsPost')} busy={busy} isMain onPress={() => voice.post(send)} />
            </>
          )}
        </View>
      </View>
    </SafeAreaView>
  );
}

/** Rounds down to full seconds. */
const timeOf = (ms: number) => durationLabel(Math.floor(ms / 1000) * 1000);

interface RoundProps {
  icon: IconName;
  label: string;
  isRed?: boolean;
  onPress: () => void;
}

const Round = ({ icon, label, isRed, onPress }: RoundProps) => (
  <Tap
    role="button"
    aria-label={label}
    onPress={onPress}
    style={({ pressed }) => [styles.round, isRed && styles.red, pressed && styles.pressed]}
  >
    <Icon name={icon} size={44} color={isRed ? colors.white : FOREST} />
  </Tap>
);

function Listen({ uri }: { uri: string }) {
  const { t } = useI18n();
  const { playing } = useVoiceState(uri);
  const fromStart = () => {
    stopVoice(uri);
    seekVoice(uri, 0);
    playVoice(uri, uri, 1);
  };
  return (
    <Round
      icon={playing ? 'pause' : 'play'}
      label={playing ? t.pause : t.play}
      onPress={playing ? () => pauseVoice(uri) : fromStart}
    />
  );
}

interface ChoiceProps {
  label: string;
  isMain?: boolean;
  busy?: boolean;
  disabled?: boolean;
  onPress: () => void;
}

const Choice = ({ label, isMain, busy = false, disabled = busy, onPress }: ChoiceProps) => (
  <Tap
    role="button"
    aria-busy={busy}
    aria-disabled={disabled}
    disabled={disabled}
    onPress={onPress}
    style={({ pressed }) => [styles.choice, isMain && styles.main, (pressed || (disabled && !busy)) && styles.pressed]}
  >
    <Text style={[styles.choiceText, isMain && styles.mainText, busy && styles.unseen]}>{label}</Text>
    {busy && <ActivityIndicator aria-hidden color={FOREST} style={StyleSheet.absoluteFill} />}
  </Tap>
);

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: FOREST },
  column: { flex: 1, width: '100%', maxWidth: 560, alignSelf: 'center' },
  bar: { flexDirection: 'row', alignItems: 'center', padding: 6 },
  corner: { width: 44, height: 44 },
  title: { flex: 1, fontFamily: fonts.bodyBold, fontSize: fs(18), color: colors.white, textAlign: 'center' },
  stage: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: space(8), padding: space(6) },
  clock: {
    fontFamily: fonts.display,
    fontSize: fs(40),
    lineHeight: fs(48),
    fontVariant: ['tabular-nums'],
    color: colors.white,
  },
  round: {
    width: 112,
    height: 112,
    borderRadius: 56,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.white,
  },
  red: { backgroundColor: RED },
  pressed: { opacity: 0.8 },
  hint: {
    minHeight: fs(44),
    fontFamily: fonts.bodyMedium,
    fontSize: fs(16),
    lineHeight: fs(22),
    color: 'rgba(255,255,255,0.85)',
    textAlign: 'center',
  },
  foot: { flexDirection: 'row', gap: space(3), minHeight: 56 + 2 * space(4), padding: space(4) },
  choice: {
    flex: 1,
    minHeight: 56,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: space(3),
    borderRadius: 28,
    backgroundColor: 'rgba(255,255,255,0.16)',
  },
  choiceText: { fontFamily: fonts.bodyBold, fontSize: fs(16), color: colors.white, textAlign: 'center' },
  main: { backgroundColor: colors.white },
  mainText: { color: FOREST },
  unseen: { opacity: 0 },
});
