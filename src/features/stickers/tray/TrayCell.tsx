import { memo, useEffect, useState } from 'react';
import { ActivityIndicator, type GestureResponderEvent, StyleSheet, Text, View } from 'react-native';
import { Picture } from '@/bubbles/media/Picture';
import { Icon } from '@/foundation/ui/icons/Icon';
import { keepKeyboard } from '@/foundation/ui/keepKeyboard';
import { Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs, radius } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { files } from '@/platform/files';
import { StickerView } from '../builtIn/StickerView';
import { LibrarySticker } from '../views/PackStickers';
import { PlayBadge } from '../views/StickerPicture';
import type { Cell } from './cells';

interface TrayCellProps {
  cell: Cell;
  width: number;
  /** The sticker is being downloaded before it is sent. */
  busy: boolean;
  onPress: (cell: Cell, event: GestureResponderEvent) => void;
}

export const TrayCell = memo(function TrayCell({ cell, width, busy, onPress }: TrayCellProps) {
  const { t } = useI18n();
  return (
    <Tap
      {...keepKeyboard}
      role="button"
      aria-label={cell.kind === 'library' ? (cell.sticker.emoji ?? t.sticker) : undefined}
      aria-busy={busy}
      onPress={(event) => onPress(cell, event)}
      style={({ pressed }) => [styles.cell, { width }, pressed && styles.pressed]}
    >
      <Face cell={cell} />
      {busy && (
        <View style={styles.busy}>
          <ActivityIndicator color={colors.white} />
        </View>
      )}
    </Tap>
  );
});

function Face({ cell }: { cell: Cell }) {
  const { t } = useI18n();
  switch (cell.kind) {
    case 'builtIn':
      return <StickerView id={cell.id} size={cell.id.startsWith('e:') ? 62 : 56} />;
    case 'file':
      return <PhonePicture uri={cell.uri} />;
    case 'library':
      return (
        <View>
          <LibrarySticker sticker={cell.sticker} size={70} still />
          {cell.sticker.animated && <PlayBadge />}
        </View>
      );
    case 'add':
    case 'make':
      return (
        <View style={styles.add}>
          <Icon name="plus" size={22} color={colors.primary} />
          <Text numberOfLines={2} style={styles.addText}>
            {cell.kind === 'make' ? t.makeSticker : cell.pack ? t.stkAddSticker : t.stkNewPack}
          </Text>
        </View>
      );
  }
}

function PhonePicture({ uri }: { uri: string }) {
  const [shown, setShown] = useState('');
  useEffect(() => {
    let isOpen = true;
    files.showable(uri).then(
      (url) => isOpen && setShown(url),
      () => {},
    );
    return () => {
      isOpen = false;
    };
  }, [uri]);
  return <View style={styles.picture}>{!!shown && <Picture id={uri} uri={shown} />}</View>;
}

const styles = StyleSheet.create({
  cell: { height: 84, alignItems: 'center', justifyContent: 'center', borderRadius: radius.md, outlineOffset: -2 },
  pressed: { backgroundColor: colors.lineSoft },
  busy: {
    position: 'absolute',
    width: 70,
    height: 70,
    borderRadius: 14,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: 'rgba(0,0,0,0.35)',
  },
  picture: { width: 70, height: 70, borderRadius: 14, overflow: 'hidden', backgroundColor: colors.lineSoft },
  add: {
    width: 74,
    minHeight: 70,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 2,
    padding: 4,
    borderRadius: 14,
    backgroundColor: colors.tint,
  },
  addText: {
    fontFamily: fonts.bodySemi,
    fontSize: fs(11.5),
    lineHeight: fs(14),
    color: colors.ink,
    textAlign: 'center',
  },
});
