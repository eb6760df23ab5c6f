import { StyleSheet, TextInput } from 'react-native';
import { IconButton } from '@/foundation/kit';
import { colors, fonts, fs } from '@/foundation/theme';
import type { OpenChat } from '../chatState';
import { Bar } from './Bar';

export const endSearch = ({ hold }: OpenChat): void => hold({ searching: false, searchText: '' });

export function SearchHeader({ chat }: { chat: OpenChat }) {
  const { t, state, hold } = chat;
  const text = state.use(({ searchText }) => searchText);
  return (
    <Bar>
      <IconButton icon="back" label={t.back} onPress={() => endSearch(chat)} />
      <TextInput
        autoFocus
        value={text}
        onChangeText={(searchText) => hold({ searchText })}
        placeholder={t.searchInChat}
        aria-label={t.searchInChat}
        placeholderTextColor={colors.muted}
        selectionColor={colors.primary}
        returnKeyType="search"
        autoCorrect={false}
        style={styles.field}
      />
      {!!text && <IconButton icon="close" label={t.clear} onPress={() => hold({ searchText: '' })} />}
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
