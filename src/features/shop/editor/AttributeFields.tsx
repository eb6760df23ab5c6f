import { StyleSheet, Text, View } from 'react-native';
import { ChipChoice } from '@/foundation/ui/ChipChoice';
import { TextLine } from '@/foundation/ui/TextLine';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { smallText } from '@/i18n/smallText';
import { attrFieldsFor, attrText, longestValue } from '../attributes';

interface AttributeFieldsProps {
  category: string;
  values: Readonly<Record<string, string>>;
  onChange: (key: string, value: string) => void;
}

/** Form fields for the product details of the shop's category. */
export function AttributeFields({ category, values, onChange }: AttributeFieldsProps) {
  const { lang } = useI18n();
  return (
    <View style={styles.fields}>
      {attrFieldsFor(category).map((field) => {
        const { key, lk, hk, choices, long } = field;
        const label = smallText(lang, lk);
        const value = values[key] ?? '';
        if (choices)
          return (
            <ChipChoice
              canClear
              key={key}
              label={label}
              options={choices.map((choice) => ({ value: choice, label: attrText(field, choice, lang) }))}
              value={value}
              onChange={(choice) => onChange(key, choice === value ? '' : choice)}
            />
          );
        return (
          <View key={key} style={styles.field}>
            <Text style={styles.label}>{label}</Text>
            <TextLine
              aria-label={label}
              label={hk ? smallText(lang, hk) : ''}
              value={value}
              multiline={long}
              maxLength={longestValue(field)}
              onChangeText={(text) => onChange(key, text)}
            />
          </View>
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  fields: { gap: space(5) },
  field: { gap: space(2) },
  label: { fontFamily: fonts.bodySemi, fontSize: fs(14.5), color: colors.inkSoft },
});
