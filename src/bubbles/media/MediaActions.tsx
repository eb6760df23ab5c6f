import { useContext, useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Tap } from '@/foundation/ui/kit';
import { colors } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import type { Message } from '@/messaging/types';
import { sharing } from '@/platform/sharing';
import { ChatPrivacyContext } from './chatMedia';
import { saveToGallery, shareMedia } from './saveMedia';

const ACTIONS = [
  { name: 'share', icon: 'share', run: shareMedia },
  { name: 'saveToGallery', icon: 'download', run: saveToGallery },
] as const;

/** Buttons to share and save a photo or video. Hidden in chats that don't allow it. */
export function MediaActions({ message }: { message: Message }) {
  const { t } = useI18n();
  const isPrivate = useContext(ChatPrivacyContext);
  const [running, setRunning] = useState('');
  const [canShare] = useState(sharing.canShare);
  if (isPrivate) return null;
  return (
    <View style={styles.row}>
      {ACTIONS.filter(({ name }) => canShare || name !== 'share').map(({ name, icon, run }) => (
        <Tap
          key={name}
          role="button"
          aria-label={t[name]}
          aria-busy={running === name}
          style={({ pressed }) => [styles.button, pressed && styles.pressed]}
          onPress={async () => {
            if (running) return;
            setRunning(name);
            await run(message, t);
            setRunning('');
          }}
        >
          {running === name ? (
            <ActivityIndicator color={colors.white} />
          ) : (
            <Icon name={icon} size={24} color={colors.white} />
          )}
        </Tap>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row' },
  button: { width: 48, height: 48, borderRadius: 24, alignItems: 'center', justifyContent: 'center' },
  pressed: { backgroundColor: 'rgba(255,255,255,0.16)' },
});
