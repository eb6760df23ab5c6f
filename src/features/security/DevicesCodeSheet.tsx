/** Reads the code that a computer shows, by the camera or as text that was copied from there. */
import { router } from 'expo-router';
import { lazy, Suspense, useEffect, useRef, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { Button, Field, Title } from '@/foundation/ui/kit';
import { SheetWindow } from '@/foundation/ui/sheets';
import { fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { parseLinkQr } from '@/session/linkProtocol';

const CodeCamera = lazy(() => import('@/foundation/ui/CodeCamera'));

export interface DevicesCodeSheetProps {
  visible: boolean;
  withCamera: boolean;
  onClose: () => void;
}

export function DevicesCodeSheet({ visible, withCamera, onClose }: DevicesCodeSheetProps) {
  const { t } = useI18n();
  const [typed, setTyped] = useState('');
  const [isOther, setOther] = useState(false);
  /** The camera goes on telling of a code while the sheet closes. */
  const isTaken = useRef(false);
  useEffect(() => {
    if (visible) isTaken.current = false;
  }, [visible]);
  const type = (text: string) => {
    setTyped(text);
    setOther(false);
  };

  const take = (text: string) => {
    if (isTaken.current) return;
    const qr = text.trim();
    if (!parseLinkQr(qr)) return setOther(true);
    isTaken.current = true;
    onClose();
    type('');
    router.push({ pathname: '/link-device', params: { qr } });
  };

  return (
    <SheetWindow visible={visible} onClose={onClose}>
      <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.content} bounces={false}>
        <Title style={styles.title}>{t.linkComputer}</Title>
        {withCamera && (
          <View style={styles.camera}>
            <Suspense>
              <CodeCamera onText={take} />
            </Suspense>
            <View style={styles.frame} />
          </View>
        )}
        <Field
          label={t.codeTitle}
          error={isOther ? t.qrNotRuzuvavi : null}
          value={typed}
          onChangeText={type}
          autoCapitalize="none"
          autoCorrect={false}
          autoComplete="off"
          blurOnSubmit={false}
          onSubmitEditing={() => take(typed)}
          style={styles.code}
        />
        <Button label={t.continue} disabled={!typed.trim()} onPress={() => take(typed)} />
      </ScrollView>
    </SheetWindow>
  );
}

const styles = StyleSheet.create({
  content: { gap: space(4), paddingHorizontal: space(5), paddingTop: space(1), paddingBottom: space(3) },
  title: { fontSize: fs(23), lineHeight: fs(28) },
  camera: {
    height: 280,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.lg,
    backgroundColor: '#000000',
    overflow: 'hidden',
  },
  frame: {
    width: 200,
    height: 200,
    borderRadius: radius.lg,
    borderWidth: 3,
    borderColor: 'rgba(255,255,255,0.9)',
    pointerEvents: 'none',
  },
  code: { fontSize: fs(15), writingDirection: 'ltr' },
});
