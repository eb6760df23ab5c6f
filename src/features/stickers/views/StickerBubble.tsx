import { useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { stickerInfo, textOf } from '@/bubbles/contents';
import { useMediaFile } from '@/bubbles/media/useRemote';
import { colors, fonts, fs } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { partCount } from '@/media/upload';
import type { Message } from '@/messaging/types';
import { StickerView } from '../builtIn/StickerView';
import { StickerPicture } from './StickerPicture';

const SIZE = 150;

interface StickerBubbleProps {
  message: Message;
  onLongPress: () => void;
}

export const StickerBubble = ({ message, onLongPress }: StickerBubbleProps) =>
  message.media_path || message.localUri ? (
    <CustomSticker message={message} onLongPress={onLongPress} />
  ) : (
    <StickerView id={message.body} />
  );

function CustomSticker({ message, onLongPress }: StickerBubbleProps) {
  const { t } = useI18n();
  const { id, localUri, media_path, meta } = message;
  const { animated, pack } = stickerInfo(message);
  const ext = meta?.mime === 'image/gif' ? 'gif' : 'webp';
  // Stickers load automatically because they are small. A file in several
  // parts is no sticker, and could have gigabytes.
  const isSmall = partCount(meta?.parts) === 1;
  const file = { id, local: localUri, path: media_path, key: textOf(meta?.fk), ext };
  const { url, failed, round, again } = useMediaFile(file, isSmall);
  const [broken, setBroken] = useState<string>();
  const label = pack ? `${t.sticker} · ${pack}` : t.sticker;
  return (
    // An animated sticker can contain a button, which screen readers would not reach inside an accessible view.
    <View
      accessible={!animated}
      role="img"
      aria-label={label}
      accessibilityHint={t.stkLongPressHint}
      style={styles.box}
    >
      {url && url !== broken ? (
        <StickerPicture
          key={round}
          uri={url}
          size={SIZE}
          animated={animated}
          label={label}
          onLongPress={onLongPress}
          onError={round === 0 ? again : () => setBroken(url)}
        />
      ) : failed || broken || !isSmall ? (
        <Text style={styles.failed}>{t.mediaFailed}</Text>
      ) : (
        <ActivityIndicator color={colors.primary} />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  box: { width: SIZE, height: SIZE, alignItems: 'center', justifyContent: 'center' },
  failed: { fontFamily: fonts.body, fontSize: fs(14), color: colors.muted, textAlign: 'center' },
});
