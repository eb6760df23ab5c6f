import { StyleSheet, Text } from 'react-native';
import { callText, parseCall } from '@/bubbles/previews';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs, radius } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { clock } from '@/i18n/times';
import type { Message } from '@/messaging/types';

interface CallLineProps {
  message: Message;
  mine: boolean;
  onCall: (video: boolean) => void;
}

/** Shows minutes and seconds, even for calls of more than an hour. */
const lengthOf = (seconds: number) => `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;

/** A past call. A tap calls back in the same way, by voice or by video. */
export function CallLine({ message, mine, onCall }: CallLineProps) {
  const { t } = useI18n();
  const { video, status, seconds } = parseCall(message.body);
  const missed = !mine && (status === 'missed' || status === 'cancelled');
  const color = missed ? colors.danger : colors.inkSoft;
  const text = [callText(message.body, mine, t), seconds > 0 && lengthOf(seconds), clock(message.created_at)];
  return (
    <Tap
      role="button"
      accessibilityHint={t.callBack}
      onPress={() => onCall(video)}
      style={({ pressed }) => [styles.line, missed && styles.missed, pressed && styles.pressed]}
    >
      <Icon name={video ? 'video' : mine ? 'callOut' : 'callIn'} size={fs(16)} color={color} strokeWidth={2} />
      <Text style={[styles.text, { color }]}>{text.filter(Boolean).join(' · ')}</Text>
    </Tap>
  );
}

const styles = StyleSheet.create({
  line: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'center',
    gap: 7,
    maxWidth: '88%',
    minHeight: 44,
    marginVertical: 5,
    paddingHorizontal: 14,
    paddingVertical: 7,
    borderRadius: radius.pill,
    backgroundColor: colors.surface,
  },
  missed: { backgroundColor: colors.tint },
  pressed: { opacity: 0.7 },
  text: { flexShrink: 1, fontFamily: fonts.bodyMedium, fontSize: fs(13.5), lineHeight: fs(18) },
});
