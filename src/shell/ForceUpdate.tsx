import { useEffect } from 'react';
import { Modal, StyleSheet, View } from 'react-native';
import { openLink } from '@/bubbles/openLink';
import { Body, Button, Title } from '@/foundation/ui/kit';
import { motion } from '@/foundation/ui/motion';
import { colors, fs, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { smallText } from '@/i18n/smallText';
import { scripts } from '@/platform/scripts';
import { useForcedUpdate, watchVersions } from './updates';

/** Blocks a version that the backend no longer supports. The only way on is to update. */
export function ForceUpdate() {
  const { lang } = useI18n();
  const address = useForcedUpdate();
  useEffect(() => scripts.whenLoaded(watchVersions), []);
  if (!address) return null;
  return (
    <Modal statusBarTranslucent navigationBarTranslucent animationType={motion('fade')} onRequestClose={() => {}}>
      <View style={styles.page}>
        <View style={styles.column}>
          <Title style={styles.title}>{smallText(lang, 'updNeededTitle')}</Title>
          <Body style={styles.text}>{smallText(lang, 'updNeededBody')}</Body>
          <Button label={smallText(lang, 'updNeededButton')} onPress={() => openLink(address)} />
        </View>
      </View>
    </Modal>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: space(6), backgroundColor: colors.ground },
  column: { width: '100%', maxWidth: 420, gap: space(4) },
  title: { fontSize: fs(26), lineHeight: fs(32), textAlign: 'center' },
  text: { textAlign: 'center', marginBottom: space(4) },
});
