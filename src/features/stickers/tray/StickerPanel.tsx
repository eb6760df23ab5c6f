import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { attempt } from '@/foundation/alerts';
import { ensurePermission } from '@/foundation/ui/permissions';
import { colors, fonts, fs } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { makeSticker } from '../making/makeSticker';
import { stickerErrorText } from '../making/stickerErrors';
import { noteStickerUsed, phoneOnlyStickers, recentStickerIds } from '../packs/recents';
import { CellGrid } from '../views/CellGrid';
import { builtInCells, type Cell, keyOfCell, recentCells } from './cells';
import { Tabs } from './Tabs';
import { TrayCell } from './TrayCell';

interface StickerPanelProps {
  onPick: (id: string) => void;
  onPickFile?: (uri: string) => void;
}

type Side = 'recent' | 'words' | 'emoji' | 'mine';

/** The stickers that need no account: built-in ones, and those that are stored only on this device. */
export function StickerPanel({ onPick, onPickFile }: StickerPanelProps) {
  const { t } = useI18n();
  const [recent] = useState(recentStickerIds);
  const [phoneOnly, setPhoneOnly] = useState(phoneOnlyStickers);
  const [side, setSide] = useState<Side>(recent.length ? 'recent' : 'words');

  const make = async () => {
    if (!(await ensurePermission('photos', t))) return;
    await attempt(
      t,
      async () => {
        if (await makeSticker()) setPhoneOnly(phoneOnlyStickers());
      },
      (error) => stickerErrorText(error, t),
    );
  };
  const press = (cell: Cell) => {
    if (cell.kind === 'make') return void make();
    noteStickerUsed(keyOfCell(cell));
    if (cell.kind === 'file') onPickFile?.(cell.uri);
    else onPick(keyOfCell(cell));
  };
  const cellsOf = (): Cell[] => {
    if (side === 'recent') return recentCells({ packs: [], recent, phoneOnly, hasFiles: true });
    if (side !== 'mine') return builtInCells(side);
    return [{ kind: 'make' }, ...phoneOnly.map((uri): Cell => ({ kind: 'file', uri }))];
  };
  return (
    <View style={styles.panel}>
      <Tabs
        options={[
          { value: 'recent', icon: 'clock', label: t.recentStickers },
          { value: 'words', icon: 'sticker', label: 'Ruzu' },
          { value: 'emoji', icon: 'smile', label: t.emoji },
          { value: 'mine', icon: 'image', label: t.myStickers },
        ]}
        value={side}
        onChange={setSide}
      />
      <CellGrid
        key={side}
        data={cellsOf()}
        keyOf={keyOfCell}
        draw={(cell, width) => <TrayCell cell={cell} width={width} busy={false} onPress={press} />}
        columns={4}
        targetCellWidth={104}
        ListEmptyComponent={<Text style={styles.empty}>{t.noRecentStickers}</Text>}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  panel: { height: 290, backgroundColor: colors.surface },
  empty: { padding: 24, fontFamily: fonts.body, fontSize: fs(14.5), color: colors.muted, textAlign: 'center' },
});
