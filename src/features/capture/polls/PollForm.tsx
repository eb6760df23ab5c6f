import { useState } from 'react';
import { StyleSheet, Text, TextInput, View } from 'react-native';
import { Field } from '@/foundation/ui/kit';
import { SwitchRow } from '@/foundation/ui/SwitchRow';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import type { PollBody } from '@/messages/contents';
import { FormWindow, formStyles } from '../FormWindow';
import { optionsOf, withOption } from './pollRules';

interface PollFormProps {
  onSend: (poll: PollBody) => void;
  onClose: () => void;
}

export function PollForm({ onSend, onClose }: PollFormProps) {
  const { t } = useI18n();
  const [question, setQuestion] = useState('');
  const [fields, setFields] = useState<readonly string[]>(['', '']);
  const [multi, setMulti] = useState(true);
  const q = question.trim();
  const o = optionsOf(fields);
  return (
    <FormWindow
      title={t.createPoll}
      canSend={!!q && o.length >= 2}
      onSend={() => onSend({ q, o, multi })}
      onClose={onClose}
    >
      <Field
        label={t.pollQuestion}
        placeholder={t.pollAsk}
        maxLength={255}
        autoFocus
        value={question}
        onChangeText={setQuestion}
      />
      <View>
        <Text style={formStyles.label}>{t.pollOptions}</Text>
        <View style={styles.options}>
          {fields.map((option, index) => (
            <TextInput
              key={index}
              aria-label={t.pollOptionN(index + 1)}
              placeholder={t.pollOptionN(index + 1)}
              placeholderTextColor={colors.muted}
              selectionColor={colors.primary}
              maxLength={100}
              value={option}
              onChangeText={(text) => setFields(withOption(fields, index, text))}
              style={styles.option}
            />
          ))}
        </View>
      </View>
      <SwitchRow label={t.pollAllowMulti} on={multi} onChange={setMulti} />
    </FormWindow>
  );
}

const styles = StyleSheet.create({
  options: { gap: space(2) },
  option: {
    minHeight: 50,
    paddingHorizontal: space(4),
    paddingVertical: space(2),
    borderRadius: radius.md,
    borderWidth: 1.5,
    borderColor: colors.line,
    backgroundColor: colors.surface,
    fontFamily: fonts.bodyMedium,
    fontSize: fs(16.5),
    color: colors.ink,
  },
});
