/** The one search of the chats tab, and the way to what lies in all chats by its kind. */
import { type Href, router } from 'expo-router';
import { useEffect, useRef, useState } from 'react';
import { StyleSheet, TextInput, View } from 'react-native';
import { Icon, type IconName } from '@/foundation/icons/Icon';
import { IconButton } from '@/foundation/kit';
import { colors, fonts, fs, radius } from '@/foundation/theme';
import type { Dictionary } from '@/i18n/en';
import { useI18n } from '@/i18n/engine';
import { leadsTo } from './brought';
import { Chip, Chips } from './Chips';

/** A chip that a finger meant must not be gone before it is hit. */
const LINGER_MS = 200;

const KINDS: readonly [kind: string, icon: IconName, label: (t: Dictionary) => string][] = [
  ['photos', 'image', (t) => t.findPhotos],
  ['videos', 'video', (t) => t.findVideos],
  ['links', 'link', (t) => t.findLinks],
  ['docs', 'file', (t) => t.findDocs],
  ['audio', 'mic', (t) => t.findAudio],
  ['polls', 'poll', (t) => t.findPolls],
];

export function SearchField({ text, onChange }: { text: string; onChange: (text: string) => void }) {
  const { t } = useI18n();
  const [isFocused, setFocused] = useState(false);
  const leaving = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(leaving.current), []);
  return (
    <View>
      <View style={[styles.field, isFocused && styles.focused]}>
        <Icon name="search" size={fs(19)} color={colors.muted} />
        <TextInput
          value={text}
          onChangeText={onChange}
          placeholder={t.searchChats}
          aria-label={t.searchChats}
          placeholderTextColor={colors.muted}
          selectionColor={colors.primary}
          returnKeyType="search"
          autoCorrect={false}
          onFocus={() => {
            clearTimeout(leaving.current);
            setFocused(true);
          }}
          onBlur={() => {
            leaving.current = setTimeout(() => setFocused(false), LINGER_MS);
          }}
          style={styles.input}
        />
        {!!text && <IconButton icon="close" label={t.clear} onPress={() => onChange('')} color={colors.muted} />}
      </View>
      {(isFocused || !!text.trim()) && leadsTo('/find/[kind]') && (
        <Chips>
          {KINDS.map(([kind, icon, label]) => (
            <Chip key={kind} icon={icon} label={label(t)} onPress={() => router.push(`/find/${kind}` as Href)} />
          ))}
        </Chips>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  field: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 46,
    marginHorizontal: 16,
    marginBottom: 4,
    paddingStart: 14,
    borderRadius: radius.pill,
    backgroundColor: colors.surface,
  },
  focused: { boxShadow: `0px 0px 0px 2px ${colors.tint}` },
  input: {
    flex: 1,
    minWidth: 0,
    alignSelf: 'stretch',
    paddingVertical: 6,
    paddingEnd: 14,
    fontFamily: fonts.body,
    fontSize: fs(16),
    color: colors.ink,
    // The field shows the focus.
    outlineWidth: 0,
  },
});
