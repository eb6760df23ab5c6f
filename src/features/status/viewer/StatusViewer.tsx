import { useIsFocused } from 'expo-router';
import { StatusBar } from 'expo-status-bar';
import { useEffect, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { goBack } from '@/foundation/links/goBack';
import { onNetworkBack } from '@/foundation/timing/networkBack';
import { Button, IconButton } from '@/foundation/ui/kit';
import { useBack } from '@/foundation/ui/sheets/useBack';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { type StatusItem, statusFeed, statusMoments, takeFeed } from '../service';
import { People, type Person } from './People';
import { firstUnseen, itemsOf, keysAround } from './playing';

interface StatusViewerProps {
  myId: string;
  /** A user's id, or "g_" and the id of a group. */
  who: string;
  /** What the person keeps on their profile, from this status on; without it what is new. */
  moments?: { start?: string };
}

/** Plays what somebody posted, one status after the other, over the whole screen. */
export function StatusViewer({ myId, who, moments }: StatusViewerProps) {
  const { t } = useI18n();
  const start = moments?.start;
  const isMoments = !!moments;
  const lineUp = (found: readonly StatusItem[]): Person[] =>
    (isMoments ? [who] : keysAround(found, who, myId)).map((key) => {
      const items = itemsOf(found, key);
      const first = isMoments ? items.findIndex(({ id }) => id === start) : key === myId ? 0 : firstUnseen(items);
      return { key, items, start: Math.max(0, first) };
    });
  const [people, setPeople] = useState(() => {
    const known = isMoments ? undefined : takeFeed();
    const items = itemsOf(known ?? [], who);
    // How many saw the user's own may have changed since.
    return known && items.length > 0 && items.every(({ user_id }) => user_id !== myId) ? lineUp(known) : undefined;
  });
  const [failed, setFailed] = useState(false);
  // Beside the menu of a wide window the screen is narrower than the window.
  const [size, setSize] = useState<{ width: number; height: number }>();

  const load = () => {
    setFailed(false);
    const found = isMoments ? statusMoments(who) : statusFeed().then((items) => takeFeed() ?? items);
    found.then(
      (items) => setPeople(lineUp(items)),
      () => setFailed(true),
    );
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: once; the route mounts another viewer for somebody else.
  useEffect(() => {
    if (!people) load();
  }, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: it asks for the same each time.
  useEffect(() => (failed ? onNetworkBack(load) : undefined), [failed]);

  const first = people?.findIndex(({ key }) => key === who) ?? -1;
  return (
    <View style={styles.ground} onLayout={({ nativeEvent }) => setSize(nativeEvent.layout)}>
      <StatusBar style="light" />
      {people?.[first]?.items.length ? (
        size && <People people={people} first={first} myId={myId} {...size} />
      ) : (
        <Waiting text={failed ? t.loadError : people && t.statusGone} onRetry={failed ? load : undefined} />
      )}
    </View>
  );
}

/** Before there is something to see, or when there is nothing. */
function Waiting({ text, onRetry }: { text: string | undefined; onRetry?: () => void }) {
  const { t } = useI18n();
  useBack(useIsFocused(), goBack);
  return (
    <SafeAreaView style={styles.waiting}>
      <View style={styles.corner}>
        <IconButton icon="back" label={t.back} color={colors.white} onPress={goBack} />
      </View>
      {text ? <Text style={styles.text}>{text}</Text> : <ActivityIndicator size="large" color={colors.white} />}
      {onRetry && <Button label={t.retry} onPress={onRetry} />}
    </SafeAreaView>
  );
}

const styles = StyleSheet.create({
  ground: { flex: 1, backgroundColor: '#000000' },
  waiting: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: space(5) },
  corner: { position: 'absolute', top: 12, start: 4 },
  text: {
    paddingHorizontal: space(8),
    fontFamily: fonts.body,
    fontSize: fs(17),
    lineHeight: fs(24),
    color: colors.white,
    textAlign: 'center',
  },
});
