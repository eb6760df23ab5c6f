import { memo } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Tap } from '@/foundation/ui/kit';
import { fonts, fs } from '@/foundation/ui/theme';
import { firstUrl } from '@/messaging/linkPreview';
import type { Message } from '@/messaging/types';
import { textOf } from './contents';
import { inkOf } from './ink';
import { Picture } from './media/Picture';
import { openLink } from './openLink';

interface LinkCardProps {
  /** The preview made by the sender's device. Untrusted: it may hold anything. */
  link: unknown;
  mine: boolean;
  /** Loading the picture would tell a stranger that and from where the user reads the message. */
  isFromStranger?: boolean;
  onLongPress?: () => void;
}

export const LinkCard = memo(function LinkCard({ link, mine, isFromStranger, onLongPress }: LinkCardProps) {
  const card = readLink(link);
  if (!card) return null;
  const ink = inkOf(mine);
  return (
    <Tap
      role="link"
      style={({ pressed }) => [styles.card, { backgroundColor: ink.box }, pressed && styles.pressed]}
      delayLongPress={300}
      onLongPress={onLongPress}
      onPress={() => openLink(card.url)}
    >
      {card.image && !isFromStranger && (
        <View style={styles.image}>
          <Picture id={card.image} uri={card.image} />
        </View>
      )}
      {!!card.site && (
        <Text numberOfLines={1} style={[styles.site, { color: ink.soft }]}>
          {card.site.toUpperCase()}
        </Text>
      )}
      {!!card.title && (
        <Text numberOfLines={2} style={[styles.title, { color: ink.text }]}>
          {card.title}
        </Text>
      )}
      {!!card.description && (
        <Text numberOfLines={2} style={[styles.description, { color: ink.soft }]}>
          {card.description}
        </Text>
      )}
    </Tap>
  );
});

/** The preview of a text's first link. An edit can change the link, but leaves the old preview in the meta. */
export function linkPreviewOf({ body, meta }: Message) {
  const card = readLink(meta?.link);
  return card && firstUrl(body) === card.url ? card : null;
}

/** The parts of a link preview that can be shown; null if there are none. */
export function readLink(link: unknown) {
  const found = (typeof link === 'object' && link ? link : {}) as Record<string, unknown>;
  const card = {
    url: textOf(found.url, 2000),
    title: textOf(found.title, 300),
    site: textOf(found.site, 100),
    description: textOf(found.description, 500),
  };
  if (!/^https?:\/\//i.test(card.url) || !(card.title || card.site || card.description)) return null;
  const image = textOf(found.image, 2000);
  return { ...card, image: isOfSite(image, card.url) ? image : undefined };
}

const hostOf = (address: string): string | undefined =>
  /^https?:\/\/([^/?#]*)/i.exec(address.trim())?.[1]?.replace(/^.*@/, '').replace(/:.*$/, '').toLowerCase();

const HOST = /^https:\/\/((?:[a-z0-9_-]+\.)+(?:[a-z]{2,63}|xn--[a-z0-9-]+))(?::\d+)?(?:[/?#]|$)/i;
const INSIDE = /\.(?:local|localhost|localdomain|lan|home|internal|intranet|private|corp|arpa|test|invalid|onion)$/i;

/** Undefined for addresses that may lead to a router or printer in the reader's own network. */
function publicHostOf(address: string): string | undefined {
  const host = HOST.exec(address)?.[1]?.toLowerCase();
  return host && !INSIDE.test(host) ? host : undefined;
}

/** Loading an image reveals to its server who reads the chat, so the image must come from the linked site. */
function isOfSite(image: string, page: string): boolean {
  const from = publicHostOf(image);
  const host = hostOf(page);
  if (!from || !host) return false;
  const site = host.split('.').slice(-2).join('.');
  return from === host || from === site || from.endsWith(`.${site}`);
}

const styles = StyleSheet.create({
  card: { width: 260, maxWidth: '100%', borderRadius: 10, marginTop: 6, paddingBottom: 8, gap: 2, overflow: 'hidden' },
  pressed: { opacity: 0.8 },
  image: { width: '100%', height: 130 },
  site: {
    fontFamily: fonts.bodySemi,
    fontSize: fs(10.5),
    letterSpacing: 0.6,
    lineHeight: fs(14),
    marginTop: 7,
    paddingHorizontal: 10,
  },
  title: { fontFamily: fonts.bodyBold, fontSize: fs(14.5), lineHeight: fs(19), paddingHorizontal: 10 },
  description: { fontFamily: fonts.body, fontSize: fs(13), lineHeight: fs(17.5), paddingHorizontal: 10 },
});
