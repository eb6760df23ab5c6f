/** Takes the text of the code that a computer shows. This is the place for the camera that reads the code itself. */
import { router } from 'expo-router';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Button, Field, Title } from '@/foundation/kit';
import { SheetWindow } from '@/foundation/sheets';
import { fs, space } from '@/foundation/theme';
import { useI18n } from '@/i18n/engine';
import { parseLinkQr } from '@/session/linkProtocol';

export function DevicesCodeSheet({ visible, onClose }: { visible: boolean; onClose: () => void }) {
  const { t } = useI18n();
  const [typed, setTyped] = useState('');
  const [isOther, setOther] = useState(false);
  const type = (text: string) => {
    setTyped(text);
    setOther(false);
  };

  const goOn = () => {
    const qr = typed.trim();
    if (!parseLinkQr(qr)) return setOther(true);
    onClose();
    type('');
    router.push({ pathname: '/link-device', params: { qr } });
  };

  return (
    <SheetWindow visible={visible} onClose={onClose}>
      <View style={styles.content}>
        <Title style={styles.title}>{t.linkComputer}</Title>
        <Field
          label={t.codeTitle}
          error={isOther ? t.qrNotRuzuvavi : null}
          value={typed}
          onChangeText={type}
          autoCapitalize="none"
          autoCorrect={false}
          autoComplete="off"
          blurOnSubmit={false}
          onSubmitEditing={goOn}
          style={styles.code}
        />
        <Button label={t.continue} disabled={!typed.trim()} onPress={goOn} />
      </View>
    </SheetWindow>
  );
}

const styles = StyleSheet.create({
  content: { gap: space(4), paddingHorizontal: space(5), paddingTop: space(1), paddingBottom: space(3) },
  title: { fontSize: fs(23), lineHeight: fs(28) },
  code: { fontSize: fs(15), writingDirection: 'ltr' },
});
