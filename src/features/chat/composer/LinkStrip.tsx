import { Image } from 'expo-image';
import { memo } from 'react';
import { StyleSheet } from 'react-native';
import { Icon } from '@/foundation/ui/icons/Icon';
import { colors, radius } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { readLink } from '@/messages/LinkCard';
import type { LinkWatch } from './linkWatch';
import { Strip } from './Strip';

/** Shows whoever writes a link what will travel with it. */
export const LinkStrip = memo(function LinkStrip({ links }: { links: LinkWatch }) {
  const { t } = useI18n();
  const card = readLink(links.seen.use((seen) => (seen?.isLeftOut ? null : seen?.card)));
  if (!card) return null;
  const sign = card.image ? (
    <Image source={card.image} contentFit="cover" style={styles.image} />
  ) : (
    <Icon name="link" size={20} color={colors.primary} />
  );
  return (
    <Strip
      sign={sign}
      title={card.title}
      text={card.site || card.description}
      closeLabel={t.remove}
      onClose={links.leaveOut}
    />
  );
});

const styles = StyleSheet.create({
  image: { width: 38, height: 38, borderRadius: radius.sm, backgroundColor: colors.line },
});
