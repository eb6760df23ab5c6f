/*
 * Shows picked photos and videos before they are sent: one large with a caption field, and all of
 * them as a strip of thumbnails when there are several. The `items` prop is copied once into a
 * list that pairs each item with its caption, and a position in this list decides what the
 * picture, the caption field and the remove button act on. Typing and removing replace the list,
 * and the view is drawn from it again. Sending splits the pairs into two arrays and shows a
 * spinner while the owner's promise is pending. The component never closes itself, so its owner
 * has to unmount it.
 */
import { Image } from 'expo-image';
import { useState } from 'react';
import { ActivityIndicator, ScrollView, StyleSheet, Text, TextInput, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { readPref, writePref } from '@/foundation/stores/prefs';
import { useOneAtATime } from '@/foundation/timing/useOneAtATime';
import { AppWindow } from '@/foundation/ui/AppWindow';
import { useFieldHeight } from '@/foundation/ui/fieldHeight';
import { Icon } from '@/foundation/ui/icons/Icon';
import { KeyboardRoom } from '@/foundation/ui/keyboard';
import { IconButton, Tap } from '@/foundation/ui/kit';
import { Disc } from '@/foundation/ui/kit/Disc';
import { motion } from '@/foundation/ui/motion';
import { colors, fonts, fs, radius } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { durationLabel, sizeLabel } from '@/media/labels';
import type { MediaItem } from '@/media/pick';

export interface MediaPreviewResult {
  /**
   * Only what is still in the list when sending, in the order of the `items` prop, so it can be
   * shorter than that.
   */
  items: MediaItem[];
  /** One for each item. */
  captions: string[];
  /**
   * One value for everything that is sent, even if GIFs are among it, for which the switch is
   * hidden.
   */
  hd: boolean;
}

export interface MediaPreviewProps {
  /** At least one. */
  items: readonly MediaItem[];
  /** Ends when nothing chosen can get lost any more. Until then the preview stays: its files may be gone with the page. */
  onSend: (result: MediaPreviewResult) => Promise<void>;
  onClose: () => void;
}

/**
 * Item and caption share one object, so taking an item out takes its caption along and the others
 * can't get mixed up.
 */
interface Entry {
  item: MediaItem;
  caption: string;
}

/**
 * The field counts the text as typed, so spaces at both ends use up the limit although sending
 * trims them.
 */
const LONGEST_CAPTION = 1024;

/** What was picked, large, before it is sent: with a caption for each, and without those that are taken out again. */
export function MediaPreview({ items, onSend, onClose }: MediaPreviewProps) {
  const { t } = useI18n();
  const insets = useSafeAreaInsets();
  // The initialiser runs on the first render only. A later change of `items` doesn't reach the
  // list, and typed captions survive when the parent renders again.
  const [entries, setEntries] = useState<Entry[]>(() => items.map((item) => ({ item, caption: '' })));
  // A position in `entries`, not an item, so it has to be corrected when the list gets shorter.
  const [chosen, setChosen] = useState(0);
  // '0' is the fallback, and anything other than '1' counts as off.
  const [hd, setHd] = useState(() => readPref('sendHd', '0') === '1');
  // Keeps the position inside the list: 2 with two entries left becomes 1. An empty list would
  // give -1 and the next line would throw, so at least one item is required and the remove button
  // appears only with two or more.
  const index = Math.min(chosen, entries.length - 1);
  const { item, caption } = entries[index]!;

  // Copies the list and the entry being shown, since React must see a new array. The other entries
  // keep their captions.
  const write = (text: string) =>
    setEntries(entries.map((entry, place) => (place === index ? { ...entry, caption: text } : entry)));
  // Selects the item before the removed one: taking out position 2 of three selects 1. After
  // taking out position 0 the selection stays 0, where the next item now stands.
  const takeOut = () => {
    setEntries(entries.filter((_, place) => place !== index));
    setChosen(Math.max(0, index - 1));
  };
  // Both lines use the `hd` of this render, so state and preference agree: false becomes true and
  // '1'. The choice is stored at once, even if nothing is sent afterwards.
  const switchHd = () => {
    setHd(!hd);
    writePref('sendHd', hd ? '0' : '1');
  };
  const { busy, run } = useOneAtATime();
  // Both arrays come from the same list, so `captions[i]` belongs to `items[i]`. Trimming waits
  // until here, because trimming in the field would remove each space as it is typed.
  const send = () =>
    run(() =>
      onSend({ items: entries.map((entry) => entry.item), captions: entries.map((entry) => entry.caption.trim()), hd }),
    );

  return (
    <AppWindow animationType={motion('slide')} statusBarTranslucent navigationBarTranslucent onRequestClose={onClose}>
      <View style={[styles.window, { paddingTop: insets.top, paddingBottom: insets.bottom }]}>
        <KeyboardRoom style={styles.room}>
          <View style={styles.top}>
            <IconButton icon="close" label={t.cancel} color={colors.white} onPress={onClose} />
            <View style={styles.gap} />
            {!item.gif && (
              <Tap role="switch" aria-label={t.hdQuality} aria-checked={hd} onPress={switchHd} style={styles.target}>
                <View style={[styles.hd, hd && styles.hdOn]}>
                  <Text allowFontScaling={false} style={[styles.hdText, hd && styles.hdTextOn]}>
                    HD
                  </Text>
                </View>
              </Tap>
            )}
            {entries.length > 1 && <IconButton icon="trash" label={t.remove} color={colors.white} onPress={takeOut} />}
          </View>
          <View style={styles.picture}>
            <Image source={{ uri: item.thumbUri ?? item.uri }} contentFit="contain" style={StyleSheet.absoluteFill} />
            {item.kind === 'video' && (
              <View style={styles.badge}>
                <Icon name="video" size={16} color={colors.white} />
                <Text style={styles.badgeText}>
                  {[durationLabel(item.durationMs ?? 0), sizeLabel(item.size)].filter(Boolean).join(' · ')}
                </Text>
              </View>
            )}
          </View>
          {entries.length > 1 && (
            <ScrollView
              horizontal
              keyboardShouldPersistTaps="handled"
              showsHorizontalScrollIndicator={false}
              style={styles.strip}
              contentContainerStyle={styles.thumbs}
            >
              {entries.map((entry, place) => (
                <Tap
                  key={entry.item.uri}
                  role="button"
                  aria-label={`${entry.item.kind === 'video' ? t.video : t.photo} ${place + 1}`}
                  aria-pressed={place === index}
                  onPress={() => setChosen(place)}
                  style={[styles.thumb, place === index && styles.thumbChosen]}
                >
                  <Image source={{ uri: entry.item.thumbUri ?? entry.item.uri }} style={StyleSheet.absoluteFill} />
                </Tap>
              ))}
            </ScrollView>
          )}
          <View style={styles.foot}>
            <Caption label={t.addCaption} text={caption} onChange={write} />
            {busy ? (
              <ActivityIndicator color={colors.white} style={styles.sending} />
            ) : (
              <Tap role="button" aria-label={t.send} onPress={send} style={({ pressed }) => pressed && styles.pressed}>
                <Disc icon="send" />
              </Tap>
            )}
          </View>
        </KeyboardRoom>
      </View>
    </AppWindow>
  );
}

/**
 * The text lives in the parent's list, so choosing another thumbnail shows that item's caption in
 * the same field. `styles.text` goes to both the height hook and the input, so that the
 * measurement uses the style the text is shown in.
 */
function Caption({ label, text, onChange }: { label: string; text: string; onChange: (text: string) => void }) {
  const height = useFieldHeight(text, styles.text);
  return (
    <View style={styles.caption}>
      {height.measure}
      <TextInput
        multiline
        aria-label={label}
        placeholder={label}
        placeholderTextColor="rgba(255,255,255,0.65)"
        selectionColor={colors.gold}
        maxLength={LONGEST_CAPTION}
        value={text}
        onChangeText={onChange}
        style={[styles.text, height.style]}
      />
    </View>
  );
}

/**
 * Some sizes depend on each other. The caption's radius of 23 is half its minimum height of 46,
 * which rounds a single line fully. Thumbnails have a transparent border of 2, so choosing one
 * changes only the colour and moves nothing.
 */
const styles = StyleSheet.create({
  window: { flex: 1, backgroundColor: '#000000' },
  room: { flex: 1 },
  top: { flexDirection: 'row', alignItems: 'center', padding: 6 },
  gap: { flex: 1 },
  target: { width: 48, height: 44, alignItems: 'center', justifyContent: 'center' },
  hd: { paddingHorizontal: 6, paddingVertical: 3, borderRadius: 6, borderWidth: 1.5, borderColor: colors.white },
  hdOn: { borderColor: colors.gold, backgroundColor: colors.gold },
  hdText: { fontFamily: fonts.bodyBold, fontSize: 13, color: colors.white },
  hdTextOn: { color: '#221812' },
  picture: { flex: 1, minHeight: 0 },
  badge: {
    position: 'absolute',
    start: 12,
    bottom: 12,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: 10,
    paddingVertical: 5,
    borderRadius: radius.pill,
    backgroundColor: 'rgba(0,0,0,0.6)',
  },
  badgeText: { fontFamily: fonts.bodySemi, fontSize: fs(13), color: colors.white },
  strip: { flexGrow: 0 },
  thumbs: { gap: 8, paddingHorizontal: 12, paddingTop: 10 },
  thumb: {
    width: 54,
    height: 54,
    borderRadius: radius.sm,
    overflow: 'hidden',
    borderWidth: 2,
    borderColor: 'transparent',
  },
  thumbChosen: { borderColor: colors.gold },
  foot: { flexDirection: 'row', alignItems: 'flex-end', gap: 8, padding: 10 },
  caption: { flex: 1, minWidth: 0, borderRadius: 23, overflow: 'hidden', backgroundColor: 'rgba(255,255,255,0.16)' },
  text: {
    minHeight: 46,
    maxHeight: 120,
    paddingHorizontal: 18,
    paddingTop: 12,
    paddingBottom: 12,
    fontFamily: fonts.body,
    fontSize: fs(16),
    lineHeight: fs(21),
    color: colors.white,
    outlineWidth: 0,
  },
  sending: { width: 46, height: 46 },
  pressed: { transform: [{ scale: 0.92 }] },
});
