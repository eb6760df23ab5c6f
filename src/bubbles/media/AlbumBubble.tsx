import { memo, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs, radius } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { markOpened } from '@/media/dataMode';
import { useUploadProgress } from '@/messaging/outbox/uploadProgress';
import type { Message } from '@/messaging/types';
import { Badge, SHADE, sizeOf } from './Badge';
import type { Viewing } from './chatMedia';
import { MediaViewer } from './MediaViewer';
import { hasNoFile, photoOf, thumbnailOf } from './mediaFiles';
import { Picture } from './Picture';
import { CancelButton, isUploading } from './UploadButton';
import { continueUpload, stalledReason } from './uploads';
import { useAutoAllowed, usePicture } from './useRemote';

export const GRID = 240;
const GAP = 3;
const TILE = (GRID - GAP) / 2;
const TILES = 4;

interface AlbumBubbleProps {
  /** Oldest first; at least four. */
  items: readonly Message[];
  onLongPress: (items: readonly Message[]) => void;
  /** Whether the surrounding bubble is the user's own, which decides the corner with the small radius. */
  mine?: boolean;
}

/** Photos and videos that were sent together. */
export const AlbumBubble = memo(function AlbumBubble({ items, onLongPress, mine }: AlbumBubbleProps) {
  const { t } = useI18n();
  const hasLocal = items.some(({ localUri }) => !!localUri);
  const [allowed, setAllowed] = useAutoAllowed('image', items[0]?.media_path, hasLocal);
  // The viewer keeps its items: one that is deleted or expires meanwhile would move the others to wrong pages.
  const [viewing, setViewing] = useState<Viewing | null>(null);

  const press = (at: number, held: readonly Message[]) => {
    if (held.length) held.forEach(continueUpload);
    else if (allowed) setViewing({ items, start: at });
    else {
      for (const { media_path } of items) if (media_path) markOpened(media_path);
      setAllowed(true);
    }
  };

  return (
    <View
      role="group"
      aria-label={t.albumCount(items.length)}
      style={[styles.grid, mine ? styles.mine : mine === false && styles.theirs]}
    >
      {items.slice(0, TILES).map((message, at) => {
        // The last tile also stands for the items without a tile.
        const behind = at === TILES - 1 ? items.slice(at) : [message];
        const held = behind.filter(stalledReason);
        return (
          <Tile
            key={message.id}
            m={message}
            allowed={allowed}
            held={held[0]}
            more={behind.length > 1 ? behind.length - 1 : undefined}
            onPress={() => press(at, held)}
            onLongPress={() => onLongPress(items)}
          />
        );
      })}
      {viewing && <MediaViewer {...viewing} onClose={() => setViewing(null)} />}
    </View>
  );
});

interface TileProps {
  m: Message;
  allowed: boolean;
  /** A message whose upload waits for a tap. */
  held?: Message;
  /** Number of items without a tile. */
  more?: number;
  onPress: () => void;
  onLongPress: () => void;
}

function Tile({ m, allowed, held, more, onPress, onLongPress }: TileProps) {
  const { t } = useI18n();
  const isFilm = m.kind === 'video';
  const file = isFilm ? thumbnailOf(m) : photoOf(m);
  const { url, key, failed, gone, onError } = usePicture(file, allowed || isFilm);
  const uri = failed ? '' : url;
  const action = held && { failed: t.retry, paused: t.resumeUpload, waiting: t.sendNowOnData }[stalledReason(held)!];
  const what = isFilm ? t.video : t.photo;

  let over = null;
  if (held) over = <Icon name={held.failed ? 'refresh' : 'arrowUp'} size={28} color={colors.white} strokeWidth={2} />;
  else if (m.pending) over = <Sending message={m} />;
  else if (more) over = <Text style={styles.more}>+{more}</Text>;

  let sign = null;
  if (over) sign = null;
  else if (gone) sign = <Text style={styles.gone}>{t.mediaGone}</Text>;
  // A video can be played even without its preview image.
  else if (isFilm) sign = <Badge icon="play" size={36} />;
  else if (failed || hasNoFile(m)) sign = null;
  else if (!uri) sign = allowed ? <ActivityIndicator color={colors.white} /> : <Waiting bytes={m.meta?.size} />;
  return (
    <View style={styles.tile}>
      {!!uri && <Picture key={key} id={m.id} uri={uri} cacheKey={file.path} moves={!m.meta?.gif} onError={onError} />}
      <Tap
        role="button"
        aria-label={action ?? (allowed ? what : `${what}. ${t.tapToDownload}`)}
        delayLongPress={300}
        onLongPress={onLongPress}
        onPress={onPress}
        style={({ pressed }) => [styles.cover, (over || gone || pressed) && styles.dark]}
      >
        {over ?? sign}
      </Tap>
      {isUploading(m) && m.pending && <CancelButton id={m.id} />}
    </View>
  );
}

function Waiting({ bytes }: { bytes: unknown }) {
  const { lang } = useI18n();
  const size = sizeOf(bytes, lang);
  return (
    <View style={styles.waiting}>
      <Icon name="download" size={20} color={colors.white} strokeWidth={2} />
      {!!size && <Text style={styles.percent}>{size}</Text>}
    </View>
  );
}

function Sending({ message }: { message: Message }) {
  const done = useUploadProgress(message.id) ?? message.progress;
  return (
    <>
      <ActivityIndicator color={colors.white} />
      {done !== undefined && <Text style={styles.percent}>{Math.round(100 * done)}%</Text>}
    </>
  );
}

const styles = StyleSheet.create({
  grid: {
    width: GRID,
    flexDirection: 'row',
    flexWrap: 'wrap',
    gap: GAP,
    borderRadius: radius.lg - 3,
    overflow: 'hidden',
  },
  mine: { borderBottomEndRadius: 4 },
  theirs: { borderBottomStartRadius: 4 },
  tile: { width: TILE, height: TILE, overflow: 'hidden', backgroundColor: SHADE },
  cover: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'center', gap: 4, outlineOffset: -3 },
  dark: { backgroundColor: SHADE },
  waiting: { alignItems: 'center', gap: 2, padding: 10, borderRadius: 14, backgroundColor: SHADE },
  more: { fontFamily: fonts.display, fontSize: fs(28), color: colors.white },
  percent: { fontFamily: fonts.bodyBold, fontSize: fs(12), color: colors.white },
  gone: {
    padding: 8,
    fontFamily: fonts.body,
    fontSize: fs(11.5),
    lineHeight: fs(15),
    color: colors.white,
    textAlign: 'center',
  },
});
