/** The door to everything about the person and the app. */
import { type Href, router } from 'expo-router';
import { useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { Avatar } from '@/features/people/Avatar';
import type { IconName } from '@/foundation/icons/Icon';
import { Card, Row, Screen, Sep } from '@/foundation/kit';
import { readPref } from '@/foundation/prefs';
import { Sheet } from '@/foundation/sheets';
import { colors, fonts, fs, radius, space, themeChoice } from '@/foundation/theme';
import { LANGUAGES, stringsFor, useI18n } from '@/i18n/engine';
import { device } from '@/platform/device';
import { formatPhone } from '@/session/phoneNumbers';
import { useSession } from '@/session/SessionProvider';
import { useOneAtATime } from '@/session/screens/useOneAtATime';
import { saveStartChoice } from './startChoices';

const link = (icon: IconName, title: string, value: string | undefined, path: Href) => (
  <Row icon={icon} title={title} value={value} onPress={() => router.push(path)} />
);

/** One without texts of its own would only say that it is there. */
const spoken = () => LANGUAGES.filter(({ code }) => code === 'en' || stringsFor(code) !== stringsFor('en'));

export function MeScreen() {
  const { t, choice, setLang } = useI18n();
  const { user, signOut } = useSession();
  const [choosing, setChoosing] = useState<'language' | 'theme' | null>(null);
  const { busy, run } = useOneAtATime();
  const [theme, setTheme] = useState(() => readPref('theme', themeChoice));
  if (!user) return null;

  const themes: Record<string, string> = { system: t.themeSystem, light: t.themeLight, dark: t.themeDark };
  const languages = [{ code: 'auto' as const, name: t.languageAuto }, ...spoken()];
  const pickTheme = (next: string) => {
    if (next === theme) return;
    setTheme(next);
    saveStartChoice('theme', next, themeChoice, t);
  };

  return (
    <Screen scroll>
      <View style={styles.page}>
        <View style={styles.profile}>
          <Avatar id={user.id} name={user.name} size={68} />
          <View style={styles.names}>
            <Text role="heading" numberOfLines={3} style={styles.name}>
              {user.name}
            </Text>
            <Text style={styles.phone}>{formatPhone(user.phone)}</Text>
          </View>
        </View>
        <Card title={t.meSecAccount}>
          {link('laptop', t.linkedDevices, t.linkedDevicesShort, '/settings/devices')}
          <Sep />
          <Row
            icon="globe"
            title={t.meLanguage}
            value={languages.find(({ code }) => code === choice)?.name}
            onPress={() => setChoosing('language')}
          />
          <Sep />
          {link('phoneMove', t.moveAccount, t.moveAccountHint, '/settings/transfer')}
        </Card>
        <Card title={t.meSecChats}>
          {link('star', t.starredMessages, undefined, '/starred')}
          <Sep />
          <Row
            icon="moon"
            title={t.theme}
            value={themes[theme] ?? t.themeSystem}
            onPress={() => setChoosing('theme')}
          />
        </Card>
        <Card title={t.meSecPrivacy}>
          {link('lock', t.encryption, t.encryptionHint, '/settings/encryption')}
          <Sep />
          {link('key', t.twoStep, t.twoStepShort, '/settings/pin')}
          <Sep />
          {link('fingerprint', t.passkeys, t.signInWithPasskey, '/settings/passkeys')}
        </Card>
        <Card>
          <Row
            icon="logout"
            title={t.meSignOut}
            right={busy ? <ActivityIndicator color={colors.primary} /> : undefined}
            onPress={() => run(signOut)}
          />
        </Card>
        <Text style={styles.version}>{t.meVersion(device.appVersion)}</Text>
      </View>
      <Sheet
        visible={choosing === 'language'}
        onClose={() => setChoosing(null)}
        title={t.meLanguage}
        options={languages.map(({ code, name }) => ({
          label: name,
          checked: code === choice,
          onPress: () => setLang(code),
        }))}
      />
      <Sheet
        visible={choosing === 'theme'}
        onClose={() => setChoosing(null)}
        title={t.theme}
        options={Object.entries(themes).map(([value, label]) => ({
          label,
          checked: value === theme,
          onPress: () => pickTheme(value),
        }))}
      />
    </Screen>
  );
}

const styles = StyleSheet.create({
  page: { flexGrow: 1, width: '100%', maxWidth: 640, alignSelf: 'center', gap: space(5), padding: space(4) },
  profile: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space(4),
    padding: space(4),
    borderRadius: radius.xl,
    backgroundColor: colors.surface,
  },
  names: { flex: 1, gap: 2 },
  name: { fontFamily: fonts.display, fontSize: fs(22), color: colors.ink },
  phone: { fontFamily: fonts.body, fontSize: fs(15), color: colors.muted },
  version: {
    marginTop: 'auto',
    fontFamily: fonts.body,
    fontSize: fs(13),
    color: colors.muted,
    textAlign: 'center',
  },
});
