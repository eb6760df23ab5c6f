import { router } from 'expo-router';
import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { type GestureResponderEvent, StyleSheet, Text, View } from 'react-native';
import { showAlert } from '@/foundation/alerts';
import { IconButton } from '@/foundation/ui/kit';
import { colors, fonts, fs } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { refreshPacks, useStickerPacks } from '../packs/packStore';
import { noteLibraryStickerUsed, noteStickerUsed, phoneOnlyStickers, recentStickerIds } from '../packs/recents';
import { stickerUri } from '../packs/stickerFiles';
import { CellGrid } from '../views/CellGrid';
import {
  builtInCells,
  type Cell,
  keyOfCell,
  openPack,
  ownPacks,
  PHONE_ONLY,
  packCells,
  recentCells,
  type Shelf,
  savedCells,
  type TrayTab,
} from './cells';
import { type TabOption, Tabs } from './Tabs';
import { TrayCell } from './TrayCell';

/** A second tap on the same sticker within this time belongs to a double tap, which sends it once. */
const DOUBLE_TAP_MS = 500;

interface PickedFile {
  animated: boolean;
  mime: string;
  /** Name of the user's own pack that contains the sticker. */
  pack?: string;
}

interface StickerTrayProps {
  onPick: (id: string) => void;
  /** Absent if the chat allows no media. The tray then offers only built-in stickers. */
  onPickFile?: (uri: string, from?: PickedFile) => void;
}

/** All stickers that the user can send. */
export function StickerTray({ onPick, onPickFile }: StickerTrayProps) {
  const { t } = useI18n();
  const packs = useStickerPacks();
  const hasFiles = !!onPickFile;
  const [recent, setRecent] = useState(recentStickerIds);
  const [phoneOnly] = useState(phoneOnlyStickers);
  const [tab, setTab] = useState<TrayTab>(recent.length ? 'recent' : 'builtin');
  const [chosen, setChosen] = useState<string | null>(null);
  const [which, setWhich] = useState<'words' | 'emoji'>('words');
  const [fetching, setFetching] = useState<string | null>(null);
  useEffect(() => {
    if (hasFiles) refreshPacks().catch(() => {});
  }, [hasFiles]);

  const shelf: Shelf = useMemo(() => ({ packs, recent, phoneOnly, hasFiles }), [packs, recent, phoneOnly, hasFiles]);
  // The permission to send media can be revoked while the tray is open.
  const shown = !hasFiles && (tab === 'saved' || tab === 'packs') ? 'builtin' : tab;
  const open = openPack(shelf, chosen);
  const cells = useMemo(() => {
    if (shown === 'recent') return recentCells(shelf);
    if (shown === 'saved') return savedCells(shelf);
    return shown === 'packs' ? packCells(shelf, open) : builtInCells(which);
  }, [shown, shelf, open, which]);

  const sendFromPack = async ({ sticker, pack }: Extract<Cell, { kind: 'library' }>) => {
    if (!onPickFile || fetching) return;
    setFetching(sticker.id);
    try {
      const uri = await stickerUri(sticker);
      noteLibraryStickerUsed(sticker.id);
      setRecent(recentStickerIds());
      const { animated, mime } = sticker;
      onPickFile(uri, { animated, mime, ...(pack.kind === 'mine' && { pack: pack.name }) });
    } catch {
      showAlert('', t.mediaFailed);
    } finally {
      setFetching(null);
    }
  };
  const press = (cell: Cell) => {
    switch (cell.kind) {
      case 'builtIn':
        noteStickerUsed(cell.id);
        setRecent(recentStickerIds());
        return onPick(cell.id);
      case 'file':
        noteStickerUsed(cell.uri);
        return onPickFile?.(cell.uri);
      case 'library':
        return void sendFromPack(cell);
      case 'add':
        return router.push(cell.pack ? `/stickers/${cell.pack}` : '/stickers');
      case 'make':
    }
  };
  const latest = useRef(press);
  latest.current = press;
  const last = useRef({ key: '', at: 0 });
  const onPress = useCallback((cell: Cell, event: GestureResponderEvent) => {
    // The time of the tap itself: a slow phone calls this only once it has dealt with the first one.
    const at = event.nativeEvent?.timestamp ?? event.timeStamp;
    const [before, now] = [last.current, { key: keyOfCell(cell), at }];
    if (now.key === before.key && now.at - before.at < DOUBLE_TAP_MS) return;
    last.current = now;
    latest.current(cell);
  }, []);

  const tabs: TabOption<TrayTab>[] = [
    { value: 'recent', icon: 'clock', label: t.recentStickers },
    ...(hasFiles
      ? ([
          { value: 'saved', icon: 'bookmark', label: t.stkSaved },
          { value: 'packs', icon: 'image', label: t.stkMyPacks },
        ] as const)
      : []),
    { value: 'builtin', icon: 'sticker', label: 'Ruzu' },
  ];
  const own = ownPacks(packs);
  const packTabs: TabOption<string>[] = [
    ...(phoneOnly.length ? [{ value: PHONE_ONLY, label: t.myStickers }] : []),
    ...own.map(({ id, name, stickers }) => ({
      value: id,
      label: name,
      spoken: `${name}, ${t.stkCount(stickers.length)}`,
    })),
  ];
  const openId = typeof open === 'string' ? open : (open?.id ?? '');
  return (
    <View style={styles.tray}>
      <View style={styles.top}>
        <View style={styles.tabs}>
          <Tabs options={tabs} value={shown} onChange={setTab} />
        </View>
        {hasFiles && <IconButton icon="edit" label={t.stkManage} onPress={() => router.push('/stickers')} />}
      </View>
      {shown === 'packs' && packTabs.length > 1 && (
        <Tabs small options={packTabs} value={openId} onChange={setChosen} />
      )}
      {shown === 'builtin' && (
        <Tabs
          small
          options={[
            { value: 'words', label: 'Ruzu' },
            { value: 'emoji', label: t.emoji },
          ]}
          value={which}
          onChange={setWhich}
        />
      )}
      <CellGrid
        // A new key scrolls back to the top when the list changes.
        key={`${shown} ${shown === 'packs' ? openId : which}`}
        data={cells}
        keyOf={keyOfCell}
        draw={(cell, width) => (
          <TrayCell
            cell={cell}
            width={width}
            busy={cell.kind === 'library' && cell.sticker.id === fetching}
            onPress={onPress}
          />
        )}
        extraData={fetching}
        columns={4}
        targetCellWidth={104}
        ListEmptyComponent={
          <Text style={styles.empty}>{shown === 'saved' ? t.stkSavedEmpty : t.noRecentStickers}</Text>
        }
      />
    </View>
  );
}

const styles = StyleSheet.create({
  tray: { height: 300, backgroundColor: colors.surface },
  top: { flexDirection: 'row', alignItems: 'center' },
  tabs: { flex: 1, minWidth: 0 },
  empty: {
    padding: 24,
    fontFamily: fonts.body,
    fontSize: fs(14.5),
    lineHeight: fs(21),
    color: colors.muted,
    textAlign: 'center',
  },
});
