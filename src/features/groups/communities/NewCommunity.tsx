/** The full-screen form for a new community. */
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { createOnce } from '@/foundation/stores/attempts';
import { useAttempt } from '@/foundation/timing/useAttempt';
import { KeyboardRoom } from '@/foundation/ui/keyboard';
import { Body, Field, IconButton } from '@/foundation/ui/kit';
import { PageWindow } from '@/foundation/ui/PageWindow';
import { SaveButton } from '@/foundation/ui/SaveButton';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { nameProblem } from '@/messaging/chatService';
import { createCommunity, newCommunityId } from './communityService';

interface CommunityDraft {
  name: string;
  about: string;
}

interface NewCommunityProps {
  /** Kept by the parent, so that nothing is lost when the form is closed by mistake. */
  draft: CommunityDraft;
  onDraft: (draft: CommunityDraft) => void;
  onClose: () => void;
  onCreated: (id: string) => void;
}

export function NewCommunity({ draft, onDraft, onClose, onCreated }: NewCommunityProps) {
  const { t } = useI18n();
  const insets = useSafeAreaInsets();
  const { busy, run } = useAttempt(t);
  const name = draft.name.trim();
  const isShort = name.length < 2;
  const about = draft.about.trim();
  const create = () => {
    if (isShort) return;
    run(async () => {
      const make = (id: string) => createCommunity(name, about, id);
      onCreated(await createOnce(['community', name, about], make, newCommunityId));
    }, nameProblem(t));
  };
  return (
    <PageWindow onClose={onClose}>
      <View style={[styles.window, { paddingTop: insets.top, paddingBottom: insets.bottom }]}>
        <KeyboardRoom style={styles.column}>
          <View style={styles.bar}>
            <IconButton icon="close" label={t.cancel} color={colors.ink} onPress={onClose} />
            <Text role="heading" numberOfLines={1} style={styles.title}>
              {t.newCommunity}
            </Text>
            <SaveButton label={t.create} disabled={isShort} busy={busy} onPress={create} />
          </View>
          <ScrollView contentContainerStyle={styles.form} keyboardShouldPersistTaps="handled">
            <Field
              label={t.communityName}
              value={draft.name}
              maxLength={60}
              autoFocus
              autoCapitalize="sentences"
              onChangeText={(text) => onDraft({ ...draft, name: text })}
            />
            <Field
              label={t.communityAbout}
              value={draft.about}
              maxLength={500}
              multiline
              autoCapitalize="sentences"
              onChangeText={(text) => onDraft({ ...draft, about: text })}
              style={styles.about}
            />
            <Body style={styles.hint}>{t.communityCreateHint}</Body>
          </ScrollView>
        </KeyboardRoom>
      </View>
    </PageWindow>
  );
}

const styles = StyleSheet.create({
  window: { flex: 1, backgroundColor: colors.ground },
  column: { flex: 1, width: '100%', maxWidth: 560, alignSelf: 'center' },
  bar: { flexDirection: 'row', alignItems: 'center', minHeight: 56, gap: space(1), paddingHorizontal: space(2) },
  title: { flex: 1, fontFamily: fonts.bodyBold, fontSize: fs(19), color: colors.ink },
  form: { gap: space(4), paddingHorizontal: space(5), paddingTop: space(2), paddingBottom: space(6) },
  about: { minHeight: 110, paddingVertical: space(3), textAlignVertical: 'top' },
  hint: { fontSize: fs(14.5), lineHeight: fs(21) },
});
