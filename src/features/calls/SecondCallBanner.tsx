import { StyleSheet, Text, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { logFailure } from '@/foundation/errors';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Tap } from '@/foundation/ui/kit';
import { Spoken } from '@/foundation/ui/Spoken';
import { fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { finishCall } from '@/messaging/chatService';
import { clearPendingCall, usePendingCall } from './activeCall';
import { CALL } from './look';

/** Announces another incoming call during a call. The new call rings after this one, unless the user declines it. */
export function SecondCallBanner({ callId }: { callId: string | null }) {
  const { t } = useI18n();
  const call = usePendingCall();
  if (!call || call.callId === callId) return null;
  const decline = () => {
    clearPendingCall(call.callId);
    finishCall(call.callId, 'declined').catch((error) => logFailure('Declining a second call', error));
  };
  const text = [call.name, t.incomingCall].filter(Boolean).join(' · ');
  return (
    <SafeAreaView edges={['top']} style={styles.place}>
      <View style={styles.banner}>
        <Icon name={call.video ? 'video' : 'phone'} size={22} color={CALL.ink} />
        <Spoken text={text} />
        <View style={styles.texts}>
          {!!call.name && (
            <Text numberOfLines={1} style={styles.text}>
              {call.name}
            </Text>
          )}
          <Text style={styles.text}>{t.incomingCall}</Text>
        </View>
        <Tap role="button" onPress={decline} style={({ pressed }) => [styles.decline, pressed && styles.pressed]}>
          <Icon name="phoneOff" size={18} color={CALL.ink} />
          <Text style={styles.label}>{t.decline}</Text>
        </Tap>
      </View>
    </SafeAreaView>
  );
}

const styles = StyleSheet.create({
  place: { position: 'absolute', top: 0, start: 0, end: 0, pointerEvents: 'box-none', alignItems: 'center' },
  banner: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space(3),
    width: '96%',
    maxWidth: 560,
    marginTop: space(2),
    paddingVertical: space(2),
    paddingStart: space(4),
    paddingEnd: space(2),
    borderRadius: radius.lg,
    backgroundColor: CALL.raised,
    boxShadow: '0px 4px 18px rgba(0,0,0,0.4)',
  },
  texts: { flex: 1, minWidth: 0 },
  text: { fontFamily: fonts.bodySemi, fontSize: fs(15), lineHeight: fs(20), color: CALL.ink },
  decline: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space(2),
    minHeight: 44,
    paddingHorizontal: space(4),
    borderRadius: radius.pill,
    backgroundColor: CALL.red,
  },
  pressed: { opacity: 0.8 },
  label: { fontFamily: fonts.bodyBold, fontSize: fs(14.5), color: CALL.ink },
});
