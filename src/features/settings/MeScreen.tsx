/** The door to everything about the person and the app. */
import { type Href, router } from 'expo-router';
import { useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { Avatar } from '@/features/people';
import { useOneAtATime } from '@/foundation/timing/useOneAtATime';
import type { IconName } from '@/foundation/ui/icons/Icon';
import { Card, Row, Screen, Sep } from '@/foundation/ui/kit';
import { Sheet } from '@/foundation/ui/sheets';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { isTranslated, LANGUAGES, useI18n } from '@/i18n/engine';
import { smallText } from '@/i18n/smallText';
import { device } from '@/platform/device';
import { formatPhone } from '@/session/phoneNumbers';
import { useSession } from '@/session/SessionProvider';
import { AppLockChoices } from './AppLockChoices';
import { DisplayChoices } from './DisplayChoices';

const link = (icon: IconName, title: string, value: string | undefined, path: Href) => (
  <Row icon={icon} title={title} value={value} onPress={() => router.push(path)} />
);

export function MeScreen() {
  const { t, lang, choice, setLang } = useI18n();
  const { user, signOut } = useSession();
  const [choosing, setChoosing] = useState(false);
  const { busy, run } = useOneAtATime();
  if (!user) return null;

  const languages = [{ code: 'auto' as const, name: t.languageAuto }, ...LANGUAGES];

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
            onPress={() => setChoosing(true)}
          />
          <Sep />
          {link('phoneMove', t.moveAccount, t.moveAccountHint, '/settings/transfer')}
        </Card>
        <Card title={t.meSecChats}>{link('star', t.starredMessages, undefined, '/starred')}</Card>
        <DisplayChoices />
        <Card title={t.meSecPrivacy}>
          {link('lock', t.encryption, t.encryptionHint, '/settings/encryption')}
          <Sep />
          {link('key', t.twoStep, t.twoStepShort, '/settings/pin')}
          <Sep />
          {link('fingerprint', t.passkeys, t.signInWithPasskey, '/settings/passkeys')}
        </Card>
        <AppLockChoices />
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
        visible={choosing}
        onClose={() => setChoosing(false)}
        title={t.meLanguage}
        options={languages.map(({ code, name }) => ({
          label: name,
          hint: code === 'auto' || isTranslated(code) ? undefined : smallText(lang, 'textsInEnglish'),
          checked: code === choice,
          onPress: () => setLang(code),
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
  names: { flex: 1, gap: 2, alignItems: 'flex-start' },
  name: { maxWidth: '100%', fontFamily: fonts.display, fontSize: fs(22), color: colors.ink },
  phone: { fontFamily: fonts.body, fontSize: fs(15), color: colors.muted },
  version: {
    marginTop: 'auto',
    fontFamily: fonts.body,
    fontSize: fs(13),
    color: colors.muted,
    textAlign: 'center',
  },
});
