/** Sets the code or password of a backup, and explains why it must not get lost. */
import { useState } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { showAlert } from '@/foundation/alerts';
import { useOneAtATime } from '@/foundation/timing/useOneAtATime';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Button, Title } from '@/foundation/ui/kit';
import { SecretField } from '@/foundation/ui/SecretField';
import { SheetWindow } from '@/foundation/ui/sheets';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';

const SHORTEST = 8;

interface BackupCodeSheetProps {
  visible: boolean;
  title: string;
  hint: string;
  /** Labels of the two input fields. */
  label: string;
  labelAgain: string;
  action: string;
  onClose: () => void;
  /** Resolves to whether the code was saved. After a failure the fields keep their text. */
  onSave: (code: string) => Promise<boolean>;
}

export function BackupCodeSheet(props: BackupCodeSheetProps) {
  const { visible, title, hint, label, labelAgain, action, onClose, onSave } = props;
  const { t } = useI18n();
  const [code, setCode] = useState('');
  const [again, setAgain] = useState('');
  const { busy, run } = useOneAtATime();

  const save = () =>
    run(async () => {
      if (code.trim().length < SHORTEST) return showAlert('', t.backupCodeTooShort);
      if (code.trim() !== again.trim()) return showAlert('', t.backupCodesDiffer);
      if (!(await onSave(code.trim()))) return;
      setCode('');
      setAgain('');
    });

  return (
    <SheetWindow visible={visible} onClose={onClose}>
      <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.content} bounces={false}>
        <Title style={styles.title}>{title}</Title>
        <View style={styles.hint}>
          <Icon name="alert" size={22} color={colors.goldInk} />
          <Text style={styles.hintText}>{hint}</Text>
        </View>
        <SecretField label={label} value={code} onChangeText={setCode} />
        <SecretField label={labelAgain} value={again} onChangeText={setAgain} onSubmitEditing={save} />
        <View style={styles.buttons}>
          <Button label={busy ? t.pleaseWait : action} disabled={busy} onPress={save} />
          <Button variant="ghost" label={t.cancel} onPress={onClose} />
        </View>
      </ScrollView>
    </SheetWindow>
  );
}

const styles = StyleSheet.create({
  content: { gap: space(4), paddingHorizontal: space(5), paddingTop: space(1), paddingBottom: space(2) },
  title: { fontSize: fs(23), lineHeight: fs(28) },
  hint: {
    flexDirection: 'row',
    gap: space(3),
    padding: space(3.5),
    borderRadius: radius.md,
    backgroundColor: colors.goldTint,
  },
  hintText: { flex: 1, fontFamily: fonts.bodyMedium, fontSize: fs(15), lineHeight: fs(21), color: colors.goldInk },
  buttons: { gap: space(1) },
});
