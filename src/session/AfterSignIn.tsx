import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { rememberLink } from '@/foundation/links/deferredLink';
import { openWithoutBack } from '@/foundation/links/goBack';
import { Icon, type IconName } from '@/foundation/ui/icons/Icon';
import { Body, Button } from '@/foundation/ui/kit';
import { LandingPage } from '@/foundation/ui/LandingPage';
import { colors, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { useSession } from './SessionProvider';

interface AfterSignInProps {
  /** The opened link. It opens again after the user has signed in. */
  path: string;
  /** Represents the target of the link. */
  icon: IconName;
  children: ReactNode;
}

/** Shows the content of a link to signed-in users. Others are asked to sign in first. */
export function AfterSignIn({ path, icon, children }: AfterSignInProps) {
  const { t } = useI18n();
  const { ready, user } = useSession();
  if (!ready) return null;
  if (user) return children;
  const start = () => {
    rememberLink(path);
    openWithoutBack('/welcome');
  };
  return (
    <LandingPage footer={<Button label={t.getStarted} onPress={start} />}>
      <View style={styles.tile}>
        <Icon name={icon} size={44} color={colors.primary} />
      </View>
      <Body style={styles.text}>{t.signInFirst}</Body>
    </LandingPage>
  );
}

const styles = StyleSheet.create({
  tile: {
    width: 88,
    height: 88,
    borderRadius: 44,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.tint,
  },
  text: { marginTop: space(3), textAlign: 'center' },
});
