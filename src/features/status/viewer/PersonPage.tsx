import { useEffect, useState } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useArrowKeys } from '@/bubbles/media/useArrowKeys';
import { createStore } from '@/foundation/stores/store';
import { KeyboardRoom } from '@/foundation/ui/keyboard';
import { IconButton } from '@/foundation/ui/kit';
import { lightRing } from '@/foundation/ui/kit/focusRing';
import { Spoken } from '@/foundation/ui/Spoken';
import { useBack } from '@/foundation/ui/sheets/useBack';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { layoutDirection } from '@/platform/layoutDirection';
import { STATUS_BGS, type StatusItem, viewStatus } from '../service';
import { Header } from './Header';
import { OwnRow } from './OwnRow';
import { ProgressBars } from './ProgressBars';
import { itemMs } from './playing';
import { ReplyRow, type Writing } from './ReplyRow';
import { type SheetName, Sheets } from './Sheets';
import { Stage } from './Stage';
import type { Pager } from './stageGestures';
import { useReading } from './useReading';
import { useStatusActions } from './useStatusActions';

interface PersonPageProps {
  myId: string;
  /** At least one. */
  first: readonly StatusItem[];
  start: number;
  /** The user posted these statuses to their own audience, not to a group. */
  isOwn: boolean;
  page: number;
  /** The page is on the screen and nothing covers it. */
  isCurrent: boolean;
  /** The page is visible, or a swipe may bring it into view. */
  isNear: boolean;
  pager: Pager;
}

/** Plays the statuses of one person or group, one after another. */
export function PersonPage({ myId, first, start, isOwn, page, isCurrent, isNear, pager }: PersonPageProps) {
  const { t } = useI18n();
  const { top, bottom } = useSafeAreaInsets();
  const [items, setItems] = useState(first);
  const [{ position, turn }, setPlace] = useState({ position: start, turn: 0 });
  const [writing, setWriting] = useState<Writing>('nothing');
  // The `round` in which the user scrolled the caption. Reading a long
  // caption takes longer than the status lasts, so playback pauses.
  const [readRound, setReadRound] = useState('');
  const [sheet, setSheet] = useState<SheetName | null>(null);
  const [running] = useState(() => createStore(false));
  const actions = useStatusActions();
  const reading = useReading();

  const item = items[position]!;
  const { id, kind, content } = item;
  const isMine = item.user_id === myId;
  // Changes each time a status is shown, which restarts it from the beginning.
  const round = `${id} ${turn} ${isCurrent}`;
  const isFree = isCurrent && !sheet && !actions.isBusy;

  const moveTo = (next: number) => setPlace((old) => ({ position: next, turn: old.turn + 1 }));
  const move = (step: 1 | -1) => {
    if (position + step >= items.length) pager.close();
    else moveTo(Math.max(0, position + step));
  };
  useArrowKeys(isFree && writing !== 'typing', (key) =>
    move((key === 'right') !== layoutDirection.isRightToLeft() ? 1 : -1),
  );
  useBack(isFree && writing !== 'typing', pager.close);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each showing counts, even of the same status.
  useEffect(() => {
    if (isCurrent && !isMine) viewStatus(id);
  }, [id, turn, isCurrent, isMine]);

  const onRemoved = () => {
    const left = items.filter((other) => other.id !== id);
    if (!left.length) return pager.close();
    setItems(left);
    moveTo(Math.min(position, left.length - 1));
  };
  const onPinned = (until: string | null) =>
    setItems((old) => old.map((other) => (other.id === id ? { ...other, pinned_until: until } : other)));

  const backgroundColor = kind === 'text' ? content?.bg || STATUS_BGS[0] : '#000000';
  return (
    <View
      {...reading.handlers}
      {...lightRing}
      style={[styles.page, { backgroundColor, paddingTop: top, paddingBottom: bottom }]}
    >
      <KeyboardRoom style={styles.page}>
        <View style={styles.column}>
          <ProgressBars count={items.length} position={position} round={round} ms={itemMs(item)} running={running} />
          <Header
            item={item}
            myId={myId}
            isOwn={isOwn}
            onClose={pager.close}
            onKeep={() => setSheet('moment')}
            onDelete={() => actions.remove(item, onRemoved)}
          />
        </View>
        <Stage
          items={items}
          position={position}
          round={round}
          page={page}
          plays={isFree && writing === 'nothing' && readRound !== round && !reading.isHeld}
          isTyping={writing === 'typing'}
          isNear={isNear}
          pager={pager}
          running={running}
          move={move}
        />
        <View style={styles.column}>
          {reading.needsButton && (
            <View style={styles.next}>
              <IconButton icon="chevron" label={t.next} color={colors.white} onPress={() => move(1)} />
            </View>
          )}
          {kind !== 'text' && !!content?.text && (
            <ScrollView
              key={id}
              scrollEventThrottle={50}
              onScroll={({ nativeEvent }) => setReadRound(nativeEvent.contentOffset.y > 0 ? round : '')}
              style={styles.captionRoom}
            >
              <Text style={styles.caption}>{content.text}</Text>
            </ScrollView>
          )}
          {isMine ? (
            <OwnRow
              item={item}
              canKeep={isOwn}
              onViewers={() => setSheet('viewers')}
              onKeep={() => setSheet('moment')}
            />
          ) : (
            <ReplyRow
              item={item}
              myId={myId}
              actions={actions}
              isFree={isFree}
              onWriting={setWriting}
              onShare={() => setSheet('share')}
            />
          )}
        </View>
      </KeyboardRoom>
      {isCurrent && <Spoken text={content?.text || (kind === 'image' ? t.photo : '')} id={round} />}
      {isNear && (
        <Sheets
          open={sheet}
          onClose={() => setSheet(null)}
          item={item}
          myId={myId}
          actions={actions}
          onPinned={onPinned}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1 },
  column: { width: '100%', maxWidth: 640, alignSelf: 'center' },
  next: { alignItems: 'flex-end' },
  // Leaves the remaining height to the picture.
  captionRoom: { flexGrow: 0, maxHeight: fs(22) * 5.5 + space(2) },
  caption: {
    paddingHorizontal: space(5),
    paddingVertical: space(2),
    fontFamily: fonts.body,
    fontSize: fs(16),
    lineHeight: fs(22),
    color: colors.white,
    textAlign: 'center',
  },
});
