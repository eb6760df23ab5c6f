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
  /** Shows the person's moments, beginning with this status, instead of their new statuses. */
  moments?: { start?: string };
}

/** Full-screen viewer that plays somebody's statuses one after another. */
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
    // The number of viewers of the user's own statuses may have changed, so those are loaded again.
    return known && items.length > 0 && items.every(({ user_id }) => user_id !== myId) ? lineUp(known) : undefined;
  });
  const [failed, setFailed] = useState(false);
  // In a wide window the menu is next to this screen, which is then narrower than the window.
  const [size, setSize] = useState<{ width: number; height: number }>();

  const load = () => {
    setFailed(false);
    const found = isMoments ? statusMoments(who) : statusFeed().then((items) => takeFeed() ?? items);
    found.then(
      (items) => setPeople(lineUp(items)),
      () => setFailed(true),
    );
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: loads once. The route mounts a new viewer per person.
  useEffect(() => {
    if (!people) load();
  }, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: `load` does the same in every render.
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

/** Shown while statuses load, after a failure, or when there are none. */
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
