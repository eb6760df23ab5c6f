import { router } from 'expo-router';
import { useCallback, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { useLoaded } from '@/foundation/timing/useLoaded';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { canLockChat } from '@/keys/chatReaders';
import { marketSupportKey } from '@/keys/supportKey';
import { LongText } from './LongText';

const openProgramme = () => router.push('/legal/protection');

interface MarketBannerProps {
  conv: string;
  /** The shop is the user's own. */
  seller: boolean;
}

/** Says nothing while it is unknown whether messages are encrypted. They are once buyer, shop and team have keys. */
function EncryptionText({ conv, seller }: MarketBannerProps) {
  const { t } = useI18n();
  const ask = useCallback(async () => ((await marketSupportKey()) ? canLockChat(conv) : false), [conv]);
  const { value: isEncrypted = null } = useLoaded(ask);
  if (isEncrypted === null) return null;
  const text = seller ? t.marketBannerSeller : t.marketBanner;
  return <Text style={styles.body}>{isEncrypted ? text : t.marketNotEncrypted}</Text>;
}

/** The banner above every chat between a customer and a shop. */
export function MarketBanner({ conv, seller }: MarketBannerProps) {
  const { t } = useI18n();
  const [isOpen, setOpen] = useState(false);
  return (
    <View style={styles.bar}>
      <Tap
        role="button"
        aria-expanded={isOpen}
        onPress={() => setOpen(!isOpen)}
        style={({ pressed }) => [styles.head, pressed && { opacity: 0.6 }]}
      >
        <Icon name="store" size={18} color={colors.forest} />
        <Text style={styles.title}>{t.marketChatLabel}</Text>
        <Icon name={isOpen ? 'chevronUp' : 'chevronDown'} size={18} color={colors.forest} />
      </Tap>
      {isOpen && (
        <LongText>
          <View style={styles.more}>
            <EncryptionText conv={conv} seller={seller} />
            <Text style={styles.body}>{t.marketNoDelete}</Text>
            <Tap
              role="link"
              onPress={openProgramme}
              style={({ pressed }) => [styles.link, pressed && { opacity: 0.6 }]}
            >
              <Text style={styles.linkText}>{t.protectionLink}</Text>
            </Tap>
          </View>
        </LongText>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  bar: { backgroundColor: colors.forestTint, borderBottomWidth: 1, borderBottomColor: colors.line },
  head: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 44,
    paddingHorizontal: 16,
    outlineOffset: -2,
  },
  title: { flex: 1, fontFamily: fonts.bodySemi, fontSize: fs(14), color: colors.forest },
  more: { paddingStart: 44, paddingEnd: 16, paddingBottom: 10, gap: 8 },
  body: { fontFamily: fonts.body, fontSize: fs(13), lineHeight: fs(18), color: colors.inkSoft },
  link: { minHeight: 44, justifyContent: 'center', alignSelf: 'flex-start' },
  linkText: { fontFamily: fonts.bodySemi, fontSize: fs(13), color: colors.forest, textDecorationLine: 'underline' },
});
