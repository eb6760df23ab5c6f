import { StyleSheet, Text, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { EmptyState } from '@/foundation/ui/EmptyState';
import type { IconName } from '@/foundation/ui/icons/Icon';
import { TopBar } from '@/foundation/ui/kit';
import { colors, fonts, fs } from '@/foundation/ui/theme';
import type { ChatListRow } from '@/messaging/types';
import { ChatListView, column } from './ChatListView';

interface AsideScreenProps {
  title: string;
  icon: IconName;
  hint?: string;
  none: string;
  /** Null hides the list, for example until the chats are loaded. */
  rows: readonly ChatListRow[] | null;
}

/** A list of chats that are kept out of the main one, such as archived ones. */
export const AsideScreen = ({ title, icon, hint, none, rows }: AsideScreenProps) => (
  <SafeAreaView style={styles.screen}>
    <View style={column}>
      <TopBar title={title} />
      {rows && (
        <ChatListView
          data={rows}
          header={hint ? <Text style={styles.hint}>{hint}</Text> : null}
          empty={<EmptyState icon={icon} text={none} />}
        />
      )}
    </View>
  </SafeAreaView>
);

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: colors.ground },
  hint: {
    paddingHorizontal: 16,
    paddingBottom: 10,
    fontFamily: fonts.body,
    fontSize: fs(14),
    lineHeight: fs(20),
    color: colors.muted,
  },
});
