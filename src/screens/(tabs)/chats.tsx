import { FlatList, StyleSheet, Text, View } from 'react-native';
import { Body, Screen, Title } from '@/foundation/kit';
import { colors, fonts, fs, space } from '@/foundation/theme';
import { useI18n } from '@/i18n/engine';
import { previewOf } from '@/messages/previews';
import { useChats } from '@/messaging/ChatsProvider';
import { UpdateBanner } from '@/shell/UpdateBanner';

export default function ChatsRoute() {
  const { t, lang } = useI18n();
  const { chats } = useChats();
  return (
    <Screen>
      <Title style={styles.heading}>{t.tabChats}</Title>
      <UpdateBanner />
      <FlatList
        data={chats}
        keyExtractor={(row) => row.conversation_id}
        renderItem={({ item: row }) => (
          <View style={styles.row}>
            <Text numberOfLines={1} style={styles.name}>
              {row.title || row.other_name || row.other_phone}
            </Text>
            <Text numberOfLines={1} style={styles.text}>
              {previewOf({ kind: row.last_kind, body: row.last_body, e2e: row.last_locked && 'fail' }, t, lang)}
            </Text>
          </View>
        )}
        ListEmptyComponent={chats && <Body style={styles.heading}>{t.chatsEmptyBody}</Body>}
      />
    </Screen>
  );
}

const styles = StyleSheet.create({
  heading: { paddingHorizontal: space(5), paddingVertical: space(3) },
  row: { gap: 2, paddingHorizontal: space(5), paddingVertical: space(3) },
  name: { fontFamily: fonts.bodyBold, fontSize: fs(16), color: colors.ink },
  text: { fontFamily: fonts.body, fontSize: fs(15), color: colors.muted },
});
