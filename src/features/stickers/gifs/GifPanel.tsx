import { memo, useCallback, useEffect, useRef, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { Picture } from '@/bubbles/media/Picture';
import { showAlert } from '@/foundation/alerts';
import { cutText } from '@/foundation/text/cutText';
import { hasOwnKeyboard } from '@/foundation/ui/enterKey';
import { Icon } from '@/foundation/ui/icons/Icon';
import { KeyboardGap } from '@/foundation/ui/keyboard';
import { Button, SearchField, Tap } from '@/foundation/ui/kit';
import { reduceMotion } from '@/foundation/ui/motion';
import { colors, fonts, fs } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { dataSaverOn } from '@/media/dataMode';
import type { MediaItem } from '@/media/pick';
import { useOffline } from '@/messaging/actionQueue';
import { Tabs } from '../tray/Tabs';
import { CellGrid } from '../views/CellGrid';
import { createGifFeed, GIF_CATEGORIES } from './gifFeed';
import { type GifItem, LONGEST_SEARCH } from './gifRules';
import { downloadGif, fetchGifs, gifConfigured, gifProvider } from './gifService';

const TYPING_MS = 450;

export function GifPanel({ onPick }: { onPick: (item: MediaItem) => void }) {
  const { t, lang } = useI18n();
  const isOffline = useOffline();
  const [isOn, setOn] = useState<boolean | null>(null);
  const [text, setText] = useState('');
  const [applied, setApplied] = useState('');
  const [topic, setTopic] = useState('');
  const [isTyping, setTyping] = useState(false);
  const [feed] = useState(() => createGifFeed(fetchGifs));
  const { items, loading, error } = feed.list.use();
  const query = applied || topic;
  const small = dataSaverOn();

  // biome-ignore lint/correctness/useExhaustiveDependencies: the request fails offline, so it runs again later.
  useEffect(() => {
    let isOpen = true;
    gifConfigured().then((answer) => isOpen && setOn(answer !== false));
    return () => {
      isOpen = false;
    };
  }, [isOffline]);
  const isOff = isOn === false || error === 'off';
  useEffect(() => {
    if (!isOff && !isOffline) feed.search({ query, lang, small });
  }, [feed, query, lang, small, isOff, isOffline]);
  useEffect(() => feed.close, [feed]);

  const type = (next: string) => {
    const words = cutText(next, LONGEST_SEARCH);
    setText(words);
    if (words) setTopic('');
    else setApplied('');
  };
  useEffect(() => {
    const timer = setTimeout(() => setApplied(text.trim()), TYPING_MS);
    return () => clearTimeout(timer);
  }, [text]);

  const { fetching, pick } = usePicking(onPick);
  if (isOff) {
    return (
      <View style={[styles.panel, styles.middle]}>
        <Icon name="image" size={32} color={colors.muted} />
        <Text style={styles.note}>{t.gifNotSetUp}</Text>
      </View>
    );
  }
  return (
    <>
      <View style={[styles.panel, isTyping && !hasOwnKeyboard() && styles.low]}>
        <SearchField
          label={t.gifSearch}
          value={text}
          onChange={type}
          onFocusChange={setTyping}
          onSubmit={() => setApplied(text.trim())}
        />
        {!applied && (
          <Tabs
            small
            options={[
              { value: '', label: t.gifTrending },
              ...GIF_CATEGORIES.map(([value, label]) => ({ value: value as string, label: t[label] })),
            ]}
            value={topic}
            onChange={setTopic}
          />
        )}
        {isOffline && !items.length ? (
          <View style={styles.middle}>
            <Text style={styles.note}>{t.gifOffline}</Text>
          </View>
        ) : (
          <CellGrid
            key={query}
            data={items}
            keyOf={({ id }) => id}
            draw={(item, width) => (
              <GifCell item={item} width={width} busy={fetching === item.id} disabled={!!fetching} onPress={pick} />
            )}
            extraData={fetching}
            columns={3}
            targetCellWidth={150}
            windowSize={5}
            onEndReached={feed.more}
            ListFooterComponent={loading ? <ActivityIndicator color={colors.primary} style={styles.loading} /> : null}
            ListEmptyComponent={
              loading || isOn === null ? null : (
                <View style={styles.middle}>
                  <Text style={styles.note}>
                    {error === 'limit' ? t.gifLimit : error === 'failed' ? t.gifFailed : t.gifNone}
                  </Text>
                  {error === 'failed' && (
                    <Button variant="ghost" label={t.retry} onPress={() => feed.search({ query, lang, small })} />
                  )}
                </View>
              )
            }
          />
        )}
        <Text numberOfLines={3} style={styles.footer}>
          {`${t.gifPoweredBy(gifProvider())} · ${t.gifPrivacy}`}
        </Text>
      </View>
      {isTyping && <KeyboardGap />}
    </>
  );
}

/** Downloads one GIF at a time, because the full animation is much larger than its preview. */
function usePicking(onPick: (item: MediaItem) => void) {
  const { t } = useI18n();
  const [fetching, setFetching] = useState<string | null>(null);
  const isOpen = useRef(true);
  useEffect(() => {
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);
  const choose = async (item: GifItem) => {
    if (fetching) return;
    setFetching(item.id);
    try {
      onPick(await downloadGif(item));
    } catch {
      if (isOpen.current) showAlert('', t.gifSendFailed);
    } finally {
      if (isOpen.current) setFetching(null);
    }
  };
  const latest = useRef(choose);
  latest.current = choose;
  return { fetching, pick: useCallback((item: GifItem) => void latest.current(item), []) };
}

interface GifCellProps {
  item: GifItem;
  width: number;
  busy: boolean;
  disabled: boolean;
  onPress: (item: GifItem) => void;
}

const GifCell = memo(function GifCell({ item, width, busy, disabled, onPress }: GifCellProps) {
  const { t } = useI18n();
  return (
    <Tap
      role="button"
      aria-label={t.gifItem(item.title || t.gifTab)}
      aria-busy={busy}
      disabled={disabled}
      onPress={() => onPress(item)}
      style={({ pressed }) => [styles.cell, { width: width - GAP, height: width - GAP }, pressed && styles.pressed]}
    >
      <Picture id={item.id} uri={item.preview_url} moves={!reduceMotion() && !dataSaverOn()} />
      {busy && (
        <View style={styles.veil}>
          <ActivityIndicator color={colors.white} />
        </View>
      )}
    </Tap>
  );
});

const GAP = 4;

const styles = StyleSheet.create({
  panel: { height: 300, backgroundColor: colors.surface },
  // Leaves room for the keyboard.
  low: { height: 200 },
  middle: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', gap: 8, padding: 16 },
  note: { fontFamily: fonts.body, fontSize: fs(14.5), lineHeight: fs(21), color: colors.muted, textAlign: 'center' },
  loading: { padding: 12 },
  cell: { margin: GAP / 2, overflow: 'hidden', borderRadius: 8, backgroundColor: colors.lineSoft, outlineOffset: -3 },
  pressed: { opacity: 0.75 },
  veil: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: 'rgba(0,0,0,0.35)',
  },
  footer: {
    paddingHorizontal: 12,
    paddingVertical: 4,
    fontFamily: fonts.body,
    fontSize: fs(10.5),
    lineHeight: fs(14),
    color: colors.muted,
  },
});
