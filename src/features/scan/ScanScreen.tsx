/** Reads this app's codes with the camera or as typed text, and opens what they refer to. */
import { router, useIsFocused, useNavigation } from 'expo-router';
import { StatusBar } from 'expo-status-bar';
import { lazy, Suspense, useEffect, useRef, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { showAlert } from '@/foundation/alerts';
import { goBack } from '@/foundation/links/goBack';
import { Icon } from '@/foundation/ui/icons/Icon';
import { KeyboardRoom } from '@/foundation/ui/keyboard';
import { Button, Field, IconButton, Tap } from '@/foundation/ui/kit';
import { ensurePermission } from '@/foundation/ui/permissions';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { canReadCodes } from '@/platform/codeReader';
import { screenOf } from './codes';

const CodeCamera = lazy(() => import('@/foundation/ui/CodeCamera'));

/** The camera reports the same code again and again, even during the transition to the next screen. */
const PAUSE_MS = 1500;
const SHORTEST_CODE = 6;
const BARE_CODE = /^\w*$/;

interface ScanScreenProps {
  /** The user is linking a computer, which also shows its code as text to copy. */
  forComputer: boolean;
}

export function ScanScreen({ forComputer }: ScanScreenProps) {
  const { t } = useI18n();
  const isFocused = useIsFocused();
  const navigation = useNavigation();
  const [hasCamera, setCamera] = useState(false);
  const [typed, setTyped] = useState('');
  const isTaken = useRef(false);

  useEffect(() => {
    let isOver = false;
    canReadCodes()
      .then((can) => can && ensurePermission('camera', t))
      .then((may) => !isOver && setCamera(may));
    return () => {
      isOver = true;
    };
  }, [t]);

  const release = () => {
    isTaken.current = false;
  };
  const take = (text: string) => {
    // A covered screen ignores codes. Otherwise two people who show each other their codes would lose that screen.
    if (isTaken.current || !navigation.isFocused()) return;
    isTaken.current = true;
    const screen = screenOf(text);
    if (screen) {
      router.replace(screen);
      setTimeout(release, PAUSE_MS);
    } else showAlert('', t.qrNotRuzuvavi, [{ text: t.close, onPress: release }], { onDismiss: release });
  };
  const code = typed.trim();

  return (
    <SafeAreaView style={styles.screen}>
      <StatusBar style="light" />
      <KeyboardRoom style={styles.column}>
        <View style={styles.bar}>
          <IconButton icon="back" label={t.back} onPress={goBack} color={colors.white} />
          <Text role="heading" numberOfLines={2} style={styles.title}>
            {t.scanQr}
          </Text>
          <Tap
            role="button"
            onPress={() => router.push('/my-qr')}
            style={({ pressed }) => [styles.own, pressed && styles.pressed]}
          >
            <Icon name="qr" size={18} color={colors.white} />
            <Text style={styles.ownText}>{t.myQr}</Text>
          </Tap>
        </View>
        <View style={styles.camera}>
          {!hasCamera ? (
            <Text style={styles.denied}>{t.cameraDenied}</Text>
          ) : (
            isFocused && (
              <Suspense>
                <CodeCamera onText={take} />
              </Suspense>
            )
          )}
          {hasCamera && <View style={styles.frame} />}
        </View>
        <View style={styles.sheet}>
          <Field
            label={forComputer ? t.codeTitle : t.orEnterCode}
            aria-label={forComputer ? t.codeTitle : t.inviteCode}
            value={typed}
            onChangeText={setTyped}
            onSubmitEditing={() => code && take(typed)}
            blurOnSubmit={false}
            autoCapitalize="none"
            autoCorrect={false}
            autoComplete="off"
            placeholder={forComputer ? undefined : 'Ab3dE7gHk2Mn'}
            style={styles.code}
          />
          {/* The user may also paste a whole link, or the code that a computer shows. */}
          <Button
            label={!forComputer && BARE_CODE.test(code) ? t.joinGroup : t.continue}
            disabled={code.length < SHORTEST_CODE}
            onPress={() => take(typed)}
          />
        </View>
      </KeyboardRoom>
    </SafeAreaView>
  );
}

const FRAME = 240;

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: '#000000' },
  column: { flex: 1, width: '100%', maxWidth: 640, alignSelf: 'center' },
  bar: { flexDirection: 'row', alignItems: 'center', gap: space(1), minHeight: 56, paddingHorizontal: space(2) },
  title: { flex: 1, fontFamily: fonts.bodyBold, fontSize: fs(19), lineHeight: fs(23), color: colors.white },
  own: {
    // Long labels wrap, so that the title beside them has room.
    flexShrink: 1,
    maxWidth: '45%',
    flexDirection: 'row',
    alignItems: 'center',
    gap: space(2),
    minHeight: 44,
    paddingHorizontal: space(3.5),
    borderRadius: radius.pill,
    backgroundColor: 'rgba(255,255,255,0.16)',
  },
  pressed: { opacity: 0.7 },
  ownText: { flexShrink: 1, fontFamily: fonts.bodySemi, fontSize: fs(14.5), color: colors.white },
  camera: { flex: 1, alignItems: 'center', justifyContent: 'center', overflow: 'hidden' },
  denied: {
    maxWidth: 320,
    paddingHorizontal: space(6),
    fontFamily: fonts.bodyMedium,
    fontSize: fs(16),
    lineHeight: fs(23),
    color: colors.white,
    textAlign: 'center',
  },
  frame: {
    width: FRAME,
    height: FRAME,
    borderRadius: radius.xl,
    borderWidth: 3,
    borderColor: 'rgba(255,255,255,0.9)',
    pointerEvents: 'none',
  },
  sheet: {
    gap: space(4),
    padding: space(5),
    borderTopStartRadius: radius.xl,
    borderTopEndRadius: radius.xl,
    backgroundColor: colors.surface,
  },
  code: { writingDirection: 'ltr' },
});
