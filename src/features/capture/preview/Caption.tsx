import { StyleSheet, TextInput, View } from 'react-native';
import { hasOwnKeyboard, isSendKey } from '@/foundation/ui/enterKey';
import { useFieldHeight } from '@/foundation/ui/fieldHeight';
import { limitedText } from '@/foundation/ui/limitedText';
import { colors, fonts, fs } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';

const LONGEST = 1024;

interface CaptionProps {
  label: string;
  text: string;
  onChange: (text: string) => void;
  onSend: () => void;
}

export function Caption({ label, text, onChange, onSend }: CaptionProps) {
  const { t } = useI18n();
  const height = useFieldHeight(text, fieldStyles.text);
  return (
    <View style={fieldStyles.field}>
      {height.measure}
      <TextInput
        autoFocus={hasOwnKeyboard()}
        multiline
        aria-label={label}
        placeholder={label}
        placeholderTextColor="rgba(255,255,255,0.65)"
        selectionColor={colors.gold}
        {...limitedText(LONGEST, text, onChange, t)}
        onKeyPress={(event) => isSendKey(event) && onSend()}
        style={[fieldStyles.text, height.style]}
      />
    </View>
  );
}

export const fieldStyles = StyleSheet.create({
  field: { flex: 1, minWidth: 0, borderRadius: 23, overflow: 'hidden', backgroundColor: 'rgba(255,255,255,0.16)' },
  text: {
    minHeight: 46,
    maxHeight: 120,
    paddingHorizontal: 18,
    paddingTop: 12,
    paddingBottom: 12,
    fontFamily: fonts.body,
    fontSize: fs(16),
    lineHeight: fs(21),
    color: colors.white,
    outlineWidth: 0,
  },
});
