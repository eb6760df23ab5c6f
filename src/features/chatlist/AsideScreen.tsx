import { StyleSheet, Text, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { TopBar } from '@/foundation/kit';
import { colors, fonts, fs } from '@/foundation/theme';
import type { ChatListRow } from '@/messaging/types';
import { ChatListView, column } from './ChatListView';

interface AsideScreenProps {
  title: string;
  hint: string;
  none: string;
  /** Null: not to be seen now. */
  rows: readonly ChatListRow[] | null;
}

/** Chats that do not stand among the others. */
export const AsideScreen = ({ title, hint, none, rows }: AsideScreenProps) => (
  <SafeAreaView style={styles.screen}>
    <View style={column}>
      <TopBar title={title} />
      {rows && (
        <ChatListView
          data={rows}
          header={<Text style={styles.hint}>{hint}</Text>}
          empty={<Text style={styles.none}>{none}</Text>}
        />
      )}
    </View>
  </SafeAreaView>
);

const text = { fontFamily: fonts.body, color: colors.muted };

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: colors.ground },
  hint: { ...text, paddingHorizontal: 16, paddingBottom: 10, fontSize: fs(14), lineHeight: fs(20) },
  none: { ...text, padding: 32, fontSize: fs(16), textAlign: 'center' },
});
