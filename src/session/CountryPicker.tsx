import { useMemo, useState } from 'react';
import { FlatList, StyleSheet, Text, TextInput, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { hasOwnKeyboard } from '@/foundation/ui/enterKey';
import { Icon } from '@/foundation/ui/icons/Icon';
import { KeyboardRoom } from '@/foundation/ui/keyboard';
import { IconButton, Tap } from '@/foundation/ui/kit';
import { PageWindow } from '@/foundation/ui/PageWindow';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { type Country, flag, type ListedCountry, listCountries, searchCountries, TOP } from './countries';

interface CountryPickerProps {
  visible: boolean;
  /** Called whenever the list closes, also after a choice. */
  onClose: () => void;
  onPick: (country: Country) => void;
}

/** A full-screen list of all countries, with a search. */
export function CountryPicker(props: CountryPickerProps) {
  // Unmounted when closed, so that it always opens with an empty search.
  return props.visible ? <OpenPicker {...props} /> : null;
}

function OpenPicker({ onClose, onPick }: CountryPickerProps) {
  const { t, lang } = useI18n();
  const insets = useSafeAreaInsets();
  const [text, setText] = useState('');
  const all = useMemo(() => listCountries(lang), [lang]);
  const shown = useMemo(() => searchCountries(all, text), [all, text]);
  const isSearch = shown.length < all.length;

  const pick = (country: Country) => {
    onPick(country);
    onClose();
  };

  return (
    <PageWindow isList onClose={onClose}>
      <View style={[styles.window, { paddingTop: insets.top }]}>
        <KeyboardRoom style={styles.column}>
          <View style={styles.head}>
            <IconButton icon="back" label={t.back} color={colors.ink} onPress={onClose} />
            <Text role="heading" style={styles.title}>
              {t.countryTitle}
            </Text>
          </View>
          <View style={styles.search}>
            <Icon name="search" size={20} color={colors.muted} />
            <TextInput
              autoFocus={hasOwnKeyboard()}
              value={text}
              onChangeText={setText}
              placeholder={t.countrySearch}
              aria-label={t.countrySearch}
              placeholderTextColor={colors.example}
              selectionColor={colors.primary}
              autoCorrect={false}
              onSubmitEditing={() => isSearch && shown[0] && pick(shown[0].country)}
              style={styles.input}
            />
          </View>
          <FlatList
            data={shown}
            keyExtractor={({ country }) => country.code}
            keyboardShouldPersistTaps="handled"
            initialNumToRender={16}
            contentContainerStyle={{ paddingBottom: insets.bottom + space(4) }}
            renderItem={({ item, index }) => (
              <Row item={item} isLastOfTop={!isSearch && index === TOP.length - 1} onPick={pick} />
            )}
            ListEmptyComponent={<Text style={styles.none}>{t.countryNone}</Text>}
          />
        </KeyboardRoom>
      </View>
    </PageWindow>
  );
}

interface RowProps {
  item: ListedCountry;
  isLastOfTop: boolean;
  onPick: (country: Country) => void;
}

function Row({ item: { country, name }, isLastOfTop, onPick }: RowProps) {
  return (
    <View style={isLastOfTop && styles.lastOfTop}>
      <Tap
        role="button"
        onPress={() => onPick(country)}
        style={({ pressed }) => [styles.row, pressed && styles.pressed]}
      >
        <Text style={styles.flag}>{flag(country.code)}</Text>
        <Text numberOfLines={1} style={styles.name}>
          {name}
        </Text>
        <Text style={styles.dial}>+{country.dial}</Text>
      </Tap>
    </View>
  );
}

const styles = StyleSheet.create({
  window: { flex: 1, backgroundColor: colors.ground },
  column: { flex: 1, width: '100%', maxWidth: 560, alignSelf: 'center' },
  head: { flexDirection: 'row', alignItems: 'center', gap: space(1), padding: space(2) },
  title: { flex: 1, fontFamily: fonts.display, fontSize: fs(22), color: colors.ink },
  search: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space(2.5),
    minHeight: 48,
    marginHorizontal: space(4),
    marginBottom: space(2),
    paddingHorizontal: space(4),
    borderRadius: radius.md,
    borderWidth: 1,
    borderColor: colors.line,
    backgroundColor: colors.surface,
  },
  input: {
    flex: 1,
    minWidth: 0,
    alignSelf: 'stretch',
    fontFamily: fonts.body,
    fontSize: fs(16),
    color: colors.ink,
    outlineWidth: 0,
  },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space(3),
    minHeight: 54,
    paddingHorizontal: space(5),
  },
  pressed: { backgroundColor: colors.line },
  lastOfTop: { borderBottomWidth: 6, borderColor: colors.line },
  flag: { fontFamily: fonts.body, fontSize: fs(24) },
  name: { flex: 1, fontFamily: fonts.bodyMedium, fontSize: fs(16), color: colors.ink },
  dial: { fontFamily: fonts.body, fontSize: fs(15), color: colors.muted },
  none: { padding: space(8), textAlign: 'center', fontFamily: fonts.body, fontSize: fs(16), color: colors.muted },
});
