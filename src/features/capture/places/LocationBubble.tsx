/** The bubble of a location. A live location follows its sender until the sharing ends. */
import { memo, useEffect, useState } from 'react';
import { Linking, StyleSheet, Text, View } from 'react-native';
import { readPosition } from '@/bubbles/contents';
import { inkOf } from '@/bubbles/ink';
import type { BubbleProps } from '@/bubbles/slots';
import { serverNow } from '@/foundation/backend/backend';
import { MAP_HOST } from '@/foundation/backend/settings';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { clockOf } from '@/i18n/times';
import { stopLive } from '@/messaging/liveShares';
import type { Place } from '@/platform/types';
import { unlockLive } from '../../../../modules/ruzu-call/livePosition';
import { liveState } from './liveState';

type LocationBubbleProps = Pick<BubbleProps, 'message' | 'mine' | 'live'> & { onLongPress: () => void };

const LOOK_AGAIN_MS = 30_000;

/** The latest position of a live location. */
function useLivePlace({ message, live }: LocationBubbleProps): Partial<Place> | null {
  const { id, meta } = message;
  const [found, setFound] = useState<{ id: string; place: Partial<Place> | null }>();
  const key = meta?.live?.key;
  const record = live?.enc;
  useEffect(() => {
    if (!key || !record) return;
    let isOpen = true;
    unlockLive(key, id, record).then((place) => isOpen && setFound({ id, place }));
    return () => {
      isOpen = false;
    };
  }, [id, key, record]);
  return record && found?.id === id ? found.place : null;
}

export const LocationBubble = memo(function LocationBubble(props: LocationBubbleProps) {
  const { message, mine, live, onLongPress } = props;
  const { t } = useI18n();
  const [now, setNow] = useState(serverNow);
  // `now` may be older than a position that has just arrived.
  const { isLive, end, minutes } = liveState(message.meta?.live, live, Math.max(now, serverNow()));
  const place = useLivePlace(props);
  const start = readPosition(message.body);
  const lat = typeof place?.lat === 'number' ? place.lat : start.lat;
  const lng = typeof place?.lng === 'number' ? place.lng : start.lng;
  const ink = inkOf(mine);

  useEffect(() => {
    if (!isLive) return;
    const timer = setInterval(() => setNow(serverNow()), LOOK_AGAIN_MS);
    const last = setTimeout(() => setNow(serverNow()), Math.min(end - serverNow() + 500, 2 ** 31 - 1));
    return () => {
      clearInterval(timer);
      clearTimeout(last);
    };
  }, [isLive, end]);

  let title = t.location;
  if (message.meta?.live) title = isLive ? t.liveLocation : t.liveLocationEnded;
  let subtitle = t.openInMaps;
  if (isLive) {
    const age = minutes === undefined ? '' : ` · ${minutes < 1 ? t.justNow : t.minutesAgo(minutes)}`;
    subtitle = t.liveUntil(clockOf(end - serverNow() + Date.now())) + age;
  }
  const open = () => {
    if (!Number.isFinite(lat) || !Number.isFinite(lng)) return;
    Linking.openURL(`https://${MAP_HOST}/maps/search/?api=1&query=${lat},${lng}`).catch(() => {});
  };
  const look = mine
    ? { ground: ink.box, color: colors.white }
    : isLive
      ? { ground: colors.forestTint, color: colors.forest }
      : { ground: colors.tint, color: colors.primary };

  return (
    <View style={styles.bubble}>
      <Tap
        role="link"
        aria-label={`${title}. ${t.openInMaps}`}
        delayLongPress={300}
        onLongPress={onLongPress}
        onPress={open}
        style={({ pressed }) => [styles.row, pressed && styles.pressed]}
      >
        <View style={[styles.tile, { backgroundColor: look.ground }]}>
          <Icon name={message.meta?.live ? 'location' : 'pin'} size={25} color={look.color} />
          {isLive && <View style={styles.dot} />}
        </View>
        <View style={styles.words}>
          <Text style={[styles.title, { color: ink.text }]}>{title}</Text>
          <Text style={[styles.small, { color: isLive ? ink.soft : ink.link }]}>{subtitle}</Text>
        </View>
      </Tap>
      {mine && isLive && (
        <Tap
          role="button"
          delayLongPress={300}
          onLongPress={onLongPress}
          onPress={() => stopLive(message.id)}
          style={({ pressed }) => [styles.stop, { borderColor: ink.line }, pressed && styles.pressed]}
        >
          <Text style={[styles.title, { color: ink.link }]}>{t.stopSharing}</Text>
        </Tap>
      )}
    </View>
  );
});

const styles = StyleSheet.create({
  bubble: { width: 240, maxWidth: '100%', gap: 8 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 11 },
  pressed: { opacity: 0.7 },
  tile: { width: 48, height: 48, borderRadius: 14, alignItems: 'center', justifyContent: 'center' },
  dot: {
    position: 'absolute',
    top: -3,
    end: -3,
    width: 14,
    height: 14,
    borderRadius: 7,
    borderWidth: 2,
    borderColor: colors.white,
    backgroundColor: '#3BB273',
  },
  words: { flex: 1, gap: 1, alignItems: 'flex-start' },
  title: { fontFamily: fonts.bodyBold, fontSize: fs(15.5), lineHeight: fs(21) },
  small: { fontFamily: fonts.bodyMedium, fontSize: fs(13), lineHeight: fs(18) },
  stop: { minHeight: 44, alignItems: 'center', justifyContent: 'center', borderTopWidth: StyleSheet.hairlineWidth },
});
