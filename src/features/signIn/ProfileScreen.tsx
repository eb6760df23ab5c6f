/** Step 3 of signing in, only for new accounts: entering a name. */
import { Redirect } from 'expo-router';
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { initialOf } from '@/foundation/text/initialOf';
import { useOneAtATime } from '@/foundation/timing/useOneAtATime';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Body, Button, Field } from '@/foundation/ui/kit';
import { colors, fonts, fs } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { useSession } from '@/session/SessionProvider';
import { StepFrame } from './frames';

const LONGEST = 40;

export function ProfileScreen() {
  const { t } = useI18n();
  const { needsProfile, saveProfile } = useSession();
  const [name, setName] = useState('');
  const [error, setError] = useState<string | null>(null);
  const { busy, run } = useOneAtATime();
  if (!needsProfile) return <Redirect href="/phone" />;

  const isNamed = name.trim() !== '';
  const save = () =>
    run(async () => {
      if (!isNamed) return setError(t.profileNameMissing);
      const saved = await saveProfile(name);
      if (saved !== true) setError(saved ? t.nameReserved : t.profileSaveError);
    });

  return (
    <StepFrame
      step={3}
      title={t.profileTitle}
      picture={(size) => (
        <View style={[styles.picture, { width: size, height: size, borderRadius: size * 0.35 }]}>
          {isNamed ? (
            <Text allowFontScaling={false} style={[styles.initial, { fontSize: size * 0.42 }]}>
              {initialOf(name)}
            </Text>
          ) : (
            <Icon name="camera" size={size * 0.35} color={colors.primary} />
          )}
        </View>
      )}
      field={
        <Field
          label={t.profileName}
          error={error}
          value={name}
          onChangeText={(text) => {
            setName([...text].slice(0, LONGEST).join(''));
            setError(null);
          }}
          maxLength={2 * LONGEST}
          autoCapitalize="words"
          autoComplete="name"
          autoFocus
          blurOnSubmit={false}
          onSubmitEditing={save}
        />
      }
      footer={<Button label={t.continue} busy={busy} disabled={!isNamed} onPress={save} />}
    >
      <Body style={styles.hint}>{t.profileHint}</Body>
    </StepFrame>
  );
}

const styles = StyleSheet.create({
  picture: { alignSelf: 'center', alignItems: 'center', justifyContent: 'center', backgroundColor: colors.tint },
  initial: { fontFamily: fonts.display, color: colors.primary },
  hint: { fontSize: fs(14), lineHeight: fs(20) },
});
