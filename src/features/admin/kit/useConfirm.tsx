import { type ReactNode, useState } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { AppWindow } from '@/foundation/ui/AppWindow';
import { KeyboardRoom } from '@/foundation/ui/keyboard';
import { Tap } from '@/foundation/ui/kit';
import { motion } from '@/foundation/ui/motion';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { Input } from './Input';
import { Btn } from './parts';

const SHORTEST_NOTE = 3;

export interface ConfirmOptions {
  title: string;
  message?: string;
  confirmLabel: string;
  danger?: boolean;
  /** Label of the note field. Without a label there is no note field. */
  noteLabel?: string;
  noteRequired?: boolean;
  noteMultiline?: boolean;
}

/**
 * `const [window, ask] = useConfirm()`: render `window` once on the page. `ask` resolves to the note, which may be
 * empty, or to null when the user cancels.
 */
export function useConfirm(): [window: ReactNode, ask: (options: ConfirmOptions) => Promise<string | null>] {
  const [question, setQuestion] = useState<{ options: ConfirmOptions; answer: (note: string | null) => void }>();
  const ask = (options: ConfirmOptions) =>
    new Promise<string | null>((resolve) => {
      const answer = (note: string | null) => {
        setQuestion(undefined);
        resolve(note);
      };
      setQuestion({ options, answer });
    });
  return [question && <ConfirmWindow key="confirm" {...question} />, ask];
}

interface ConfirmWindowProps {
  options: ConfirmOptions;
  answer: (note: string | null) => void;
}

function ConfirmWindow({ options, answer }: ConfirmWindowProps) {
  const { t } = useI18n();
  const [note, setNote] = useState('');
  const { title, message, confirmLabel, danger, noteLabel, noteRequired, noteMultiline } = options;
  const isMissing = !!noteLabel && !!noteRequired && note.trim().length < SHORTEST_NOTE;
  const cancel = () => answer(null);
  return (
    <AppWindow transparent statusBarTranslucent animationType={motion('fade')} onRequestClose={cancel}>
      <KeyboardRoom style={styles.window}>
        <Tap aria-label={t.cancel} tabIndex={-1} onPress={cancel} style={styles.backdrop} />
        <View style={styles.box}>
          <ScrollView bounces={false} keyboardShouldPersistTaps="handled" contentContainerStyle={styles.texts}>
            <Text role="heading" style={styles.title}>
              {title}
            </Text>
            {!!message && <Text style={styles.message}>{message}</Text>}
            {!!noteLabel && (
              <View style={styles.note}>
                <Input
                  autoFocus
                  label={noteLabel}
                  value={note}
                  onChangeText={setNote}
                  maxLength={1000}
                  multiline={noteMultiline}
                />
                {isMissing && <Text style={styles.message}>{t.admNoteRequired}</Text>}
              </View>
            )}
          </ScrollView>
          <View style={styles.buttons}>
            <Btn kind="ghost" label={t.cancel} onPress={cancel} />
            <Btn
              kind={danger ? 'danger' : 'primary'}
              label={confirmLabel}
              disabled={isMissing}
              onPress={() => answer(note.trim())}
            />
          </View>
        </View>
      </KeyboardRoom>
    </AppWindow>
  );
}

const styles = StyleSheet.create({
  window: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: space(4) },
  backdrop: { position: 'absolute', inset: 0, backgroundColor: colors.overlay, cursor: 'auto' },
  box: {
    flexShrink: 1,
    width: '100%',
    maxWidth: 480,
    padding: space(5),
    gap: space(4),
    borderRadius: radius.xl,
    backgroundColor: colors.surface,
  },
  texts: { gap: space(3) },
  title: { fontFamily: fonts.display, fontSize: fs(20), color: colors.ink },
  message: { fontFamily: fonts.body, fontSize: fs(14.5), lineHeight: fs(21), color: colors.muted },
  note: { gap: space(1.5) },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'flex-end', gap: space(2) },
});
