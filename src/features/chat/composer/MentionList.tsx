import { memo } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { Avatar } from '@/features/people';
import { Icon } from '@/foundation/ui/icons/Icon';
import { keepKeyboard } from '@/foundation/ui/keepKeyboard';
import { Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs, radius } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { displayName } from '@/messaging/chatService';
import type { ChatMember } from '@/messaging/types';
import type { ComposerCore } from './composerCore';
import { EVERYONE, mentionQuery, offerFor } from './mentions';

interface MentionListProps {
  composer: ComposerCore;
  members: readonly ChatMember[];
  myId: string;
}

/** Suggests group members for the name that the user is typing. */
export const MentionList = memo(function MentionList({ composer, members, myId }: MentionListProps) {
  const { t } = useI18n();
  const { writer } = composer;
  const query = writer.writing.use(({ text }) => (members.length ? mentionQuery(text) : null));
  if (query === null) return null;
  const offer = offerFor(query, members, myId, t.everyone);
  if (!offer.everyone && !offer.members.length) return null;
  const pick = (name: string, id: string) => {
    writer.pick(name, id);
    composer.focus();
  };
  return (
    <View {...keepKeyboard} style={styles.card}>
      <ScrollView keyboardShouldPersistTaps="handled" style={styles.list} contentContainerStyle={styles.rows}>
        {offer.everyone && (
          <Tap
            role="button"
            onPress={() => pick(t.everyone, EVERYONE)}
            style={({ pressed }) => [styles.row, pressed && styles.pressed]}
          >
            <View style={styles.group}>
              <Icon name="group" size={19} color={colors.forest} />
            </View>
            <Text numberOfLines={1} style={styles.name}>
              @{t.everyone}
              <Text style={styles.hint}>
                {'  '}
                {t.everyoneHint}
              </Text>
            </Text>
          </Tap>
        )}
        {offer.members.map((member) => (
          <Tap
            key={member.id}
            role="button"
            onPress={() => pick(displayName(member), member.id)}
            style={({ pressed }) => [styles.row, pressed && styles.pressed]}
          >
            <Avatar id={member.id} name={displayName(member)} path={member.avatarPath} size={32} />
            <Text numberOfLines={1} style={styles.name}>
              {displayName(member)}
            </Text>
          </Tap>
        ))}
      </ScrollView>
    </View>
  );
});

const styles = StyleSheet.create({
  card: {
    marginHorizontal: 8,
    marginBottom: 8,
    borderRadius: radius.lg,
    backgroundColor: colors.surface,
    borderWidth: StyleSheet.hairlineWidth,
    borderColor: colors.line,
    elevation: 6,
    boxShadow: '0px 4px 18px rgba(0,0,0,0.14)',
    overflow: 'hidden',
  },
  // The last row is cut in half, which shows that the list scrolls.
  list: { maxHeight: 4.5 * 48 },
  rows: { paddingVertical: 4 },
  row: { minHeight: 48, flexDirection: 'row', alignItems: 'center', gap: 12, paddingHorizontal: 12, outlineOffset: -2 },
  pressed: { backgroundColor: colors.lineSoft },
  group: {
    width: 32,
    height: 32,
    borderRadius: 10,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.forestTint,
  },
  name: { flexShrink: 1, fontFamily: fonts.bodySemi, fontSize: fs(16), color: colors.ink },
  hint: { fontFamily: fonts.body, fontSize: fs(14), color: colors.muted },
});
