import { StyleSheet, View } from 'react-native';
import { Picture } from '@/bubbles/media/Picture';
import { AppWindow } from '@/foundation/ui/AppWindow';
import { Tap } from '@/foundation/ui/kit';
import { motion } from '@/foundation/ui/motion';
import { useI18n } from '@/i18n/engine';

/** Shows one photo full screen until the user taps it. */
export function PhotoWindow({ uri, onClose }: { uri: string; onClose: () => void }) {
  const { t } = useI18n();
  return (
    <AppWindow transparent statusBarTranslucent animationType={motion('fade')} onRequestClose={onClose}>
      <Tap role="button" aria-label={t.back} onPress={onClose} style={styles.window}>
        <View role="img" aria-label={t.photo} style={styles.photo}>
          <Picture id={uri} uri={uri} fit="contain" />
        </View>
      </Tap>
    </AppWindow>
  );
}

const styles = StyleSheet.create({
  window: { flex: 1, justifyContent: 'center', backgroundColor: '#000000' },
  photo: { width: '100%', height: '70%' },
});
