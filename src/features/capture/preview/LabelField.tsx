import { useState } from 'react';
import { StyleSheet, TextInput, View } from 'react-native';
import { Tap } from '@/foundation/ui/kit';
import { Disc } from '@/foundation/ui/kit/Disc';
import { colors, fonts, fs } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { fieldStyles } from './Caption';
import { PENS } from './marks';

/** The input for a new text label, in the label's colour. */
export function LabelField({ color, onDone }: { color: string; onDone: (text: string) => void }) {
  const { t } = useI18n();
  const [text, setText] = useState('');
  const done = () => onDone(text.trim());
  return (
    <View style={styles.row}>
      <View style={fieldStyles.field}>
        <TextInput
          autoFocus
          aria-label={t.addText}
          placeholder={t.addText}
          placeholderTextColor="rgba(255,255,255,0.65)"
          selectionColor={colors.gold}
          value={text}
          onChangeText={setText}
          returnKeyType="done"
          submitBehavior="submit"
          onSubmitEditing={done}
          // The dark pen would be unreadable on the dark ground.
          style={[fieldStyles.text, styles.text, { color: color === PENS[1] ? colors.white : color }]}
        />
      </View>
      <Tap role="button" aria-label={t.done} onPress={done} style={({ pressed }) => pressed && styles.pressed}>
        <Disc icon="check" />
      </Tap>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 8 },
  text: { fontFamily: fonts.display, fontSize: fs(17) },
  pressed: { transform: [{ scale: 0.92 }] },
});
