/** The card with the description and the notice of a group. */
import { StyleSheet, Text } from 'react-native';
import { Card, Sep, Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { groupCan } from '@/messaging/chatService';
import type { ChatDetails } from '@/messaging/types';
import type { TextName } from './useGroupEditor';

interface GroupTextsProps {
  details: ChatDetails;
  /** The text in the editor, which the card then leaves out. */
  editing: TextName | null;
  onEdit: (name: TextName) => void;
}

export function GroupTexts({ details, editing, onEdit }: GroupTextsProps) {
  const { t } = useI18n();
  const mayDescribe = groupCan(details, 'info');
  const isAdmin = details.me.role === 'admin';
  return (
    <Card>
      {editing !== 'description' && (
        <TextBlock
          label={t.groupDescription}
          text={details.description}
          none={mayDescribe ? t.addDescription : t.noDescription}
          onPress={mayDescribe ? () => onEdit('description') : undefined}
        />
      )}
      {editing !== 'description' && editing !== 'notice' && <Sep inset={16} />}
      {editing !== 'notice' && (
        <TextBlock
          label={t.groupNotice}
          text={details.notice}
          none={isAdmin ? t.addNotice : t.noNotice}
          onPress={isAdmin ? () => onEdit('notice') : undefined}
        />
      )}
    </Card>
  );
}

interface TextBlockProps {
  label: string;
  text: string;
  /** Shown when there is no text. */
  none: string;
  onPress?: () => void;
}

const TextBlock = ({ label, text, none, onPress }: TextBlockProps) => (
  <Tap
    role="button"
    aria-disabled={!onPress}
    disabled={!onPress}
    onPress={() => onPress?.()}
    style={({ pressed }) => [styles.block, pressed && styles.pressed]}
  >
    <Text style={styles.label}>{label}</Text>
    <Text style={[styles.text, !text && styles.none]}>{text || none}</Text>
  </Tap>
);

const styles = StyleSheet.create({
  block: { gap: 3, minHeight: 60, paddingHorizontal: 16, paddingVertical: 12, outlineOffset: -2 },
  pressed: { backgroundColor: colors.lineSoft },
  label: { fontFamily: fonts.bodySemi, fontSize: fs(13.5), color: colors.muted },
  text: { fontFamily: fonts.body, fontSize: fs(16), lineHeight: fs(23), color: colors.ink },
  none: { color: colors.muted },
});
