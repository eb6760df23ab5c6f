import { StyleSheet, View } from 'react-native';
import { Chip } from '@/foundation/ui/Chip';
import { IconButton } from '@/foundation/ui/kit';
import { TextLine } from '@/foundation/ui/TextLine';
import { colors, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { productTexts } from '@/i18n/screenTables/product';
import { localDict, smallText } from '@/i18n/smallText';
import { LONGEST_OPTION, MAX_OPTION_GROUPS, optionPresets } from '../attributes';
import type { Draft } from './productForm';

const LONGEST_VALUES = 300;

interface OptionGroupsProps {
  category: string;
  groups: Draft['groups'];
  onChange: (groups: Draft['groups']) => void;
}

/** Edits the options that customers choose when they order, such as size and colour. */
export function OptionGroups({ category, groups, onChange }: OptionGroupsProps) {
  const { lang } = useI18n();
  const p = localDict('product', productTexts, lang);
  const same = (text: string) => text.trim().toLocaleLowerCase(lang);
  const taken = groups.map(({ name }) => same(name));
  const presets = optionPresets(category)
    .map((key) => smallText(lang, key))
    .filter((name) => !taken.includes(same(name)));
  const add = (name: string) => onChange([...groups, { name, values: '' }]);
  const change = (at: number, changes: Partial<Draft['groups'][number]>) =>
    onChange(groups.map((group, place) => (place === at ? { ...group, ...changes } : group)));
  return (
    <>
      {groups.map(({ name, values }, at) => (
        <View key={at} style={styles.group}>
          <TextLine
            label={p.optName}
            value={name}
            maxLength={LONGEST_OPTION}
            onChangeText={(text) => change(at, { name: text })}
          >
            <IconButton
              icon="trash"
              label={p.optRemove}
              color={colors.danger}
              onPress={() => onChange(groups.filter((_, place) => place !== at))}
            />
          </TextLine>
          <TextLine
            label={p.optValues}
            value={values}
            maxLength={LONGEST_VALUES}
            onChangeText={(text) => change(at, { values: text })}
          />
        </View>
      ))}
      {groups.length < MAX_OPTION_GROUPS && (
        <View style={styles.chips}>
          {presets.map((name) => (
            <Chip key={name} label={`+ ${name}`} onPress={() => add(name)} />
          ))}
          <Chip label={p.optAdd} onPress={() => add('')} />
        </View>
      )}
    </>
  );
}

const styles = StyleSheet.create({
  group: { gap: space(2), padding: space(3), borderRadius: radius.lg, backgroundColor: colors.lineSoft },
  chips: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 6 },
});
