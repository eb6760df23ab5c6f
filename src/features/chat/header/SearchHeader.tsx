import { StyleSheet, TextInput } from 'react-native';
import { IconButton } from '@/foundation/ui/kit';
import { colors, fonts, fs } from '@/foundation/ui/theme';
import { NO_SEARCH, type OpenChat } from '../state/chatState';
import { Bar } from './Bar';

export function SearchHeader({ chat }: { chat: OpenChat }) {
  const { t, state, hold } = chat;
  const text = state.use(({ searchText }) => searchText);
  return (
    <Bar>
      <IconButton icon="back" label={t.back} onPress={() => hold(NO_SEARCH)} />
      <TextInput
        autoFocus
        value={text}
        onChangeText={(searchText) => hold({ searchText })}
        placeholder={t.searchInChat}
        aria-label={t.searchInChat}
        placeholderTextColor={colors.example}
        selectionColor={colors.primary}
        returnKeyType="search"
        autoCorrect={false}
        style={styles.field}
      />
      {!!text && <IconButton icon="close" label={t.clear} onPress={() => hold({ ...NO_SEARCH, searching: true })} />}
    </Bar>
  );
}

const styles = StyleSheet.create({
  field: {
    flex: 1,
    minWidth: 0,
    minHeight: 44,
    paddingHorizontal: 8,
    fontFamily: fonts.body,
    fontSize: fs(16.5),
    color: colors.ink,
    outlineWidth: 0,
  },
});
