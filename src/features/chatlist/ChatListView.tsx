import { type ReactElement, useCallback, useState } from 'react';
import { StyleSheet } from 'react-native';
import { createStore, type Store } from '@/foundation/stores/store';
import { useDay } from '@/foundation/timing/useDay';
import { FixedHeightList } from '@/foundation/ui/FixedHeightList';
import { Box } from '@/foundation/ui/kit';
import { colors } from '@/foundation/ui/theme';
import { refresh } from '@/messaging/list/chatList';
import { useNotesLabel } from '@/messaging/list/chatNames';
import type { ChatListRow } from '@/messaging/types';
import { useSession } from '@/session/SessionProvider';
import { TEXT_START } from './ChatAvatar';
import { ChatRow, ROW_HEIGHT } from './ChatRow';
import { ChatSheets, type OpenSheet } from './ChatSheets';
import { prefetchAvatars } from './prefetchAvatars';

interface ChatListViewProps {
  data: readonly ChatListRow[];
  header?: ReactElement | null;
  /** Shown when there is no chat. */
  empty?: ReactElement | null;
  footer?: ReactElement | null;
  onEndReached?: () => void;
}

/** Layout of the list and of what is above it. The width limit keeps a row's time near its name in a wide window. */
export const column = { flex: 1, width: '100%', maxWidth: 720, alignSelf: 'center' } as const;

export function ChatListView({ data, header, empty, footer, onEndReached }: ChatListViewProps) {
  const myId = useSession().user?.id ?? '';
  const [sheet, setSheet] = useState<OpenSheet | null>(null);
  const [isMoved] = useState(() => createStore(false));
  const day = useDay();
  const [prefetch] = useState(prefetchAvatars);
  const onVisibleRowsChange = useCallback(
    (convs: readonly string[]) => {
      prefetch(data, convs[0]);
    },
    [data, prefetch],
  );
  useNotesLabel();
  const renderRow = useCallback(
    (row: ChatListRow) => <ChatRow row={row} myId={myId} day={day} show={setSheet} />,
    [myId, day],
  );
  return (
    <>
      <Edge isShown={isMoved} />
      <FixedHeightList
        data={data}
        keyOf={keyOf}
        typeOf={avatarKindOf}
        rowHeight={ROW_HEIGHT}
        renderRow={renderRow}
        Separator={Line}
        header={header}
        empty={empty}
        footer={footer}
        onRefresh={refresh}
        onEndReached={onEndReached}
        onVisibleRowsChange={onVisibleRowsChange}
        onLeaveTop={isMoved.set}
      />
      <ChatSheets rows={data} myId={myId} sheet={sheet} show={setSheet} />
    </>
  );
}

const keyOf = (row: ChatListRow) => row.conversation_id;
/** Recycling a row is cheapest if the previous one had the same kind of avatar. */
const avatarKindOf = (row: ChatListRow) => (row.photo_path ? 'photo' : row.is_group ? 'group' : 'letter');
const Line = () => <Box style={styles.line} />;
/** The line above the list, visible once rows have scrolled under it. */
const Edge = ({ isShown }: { isShown: Store<boolean> }) => <Box style={isShown.use() ? styles.edge : styles.noEdge} />;

const styles = StyleSheet.create({
  edge: { height: StyleSheet.hairlineWidth, backgroundColor: colors.line },
  noEdge: { height: StyleSheet.hairlineWidth },
  line: { height: StyleSheet.hairlineWidth, marginStart: TEXT_START, backgroundColor: colors.lineSoft },
});
