import { type ReactElement, useCallback, useEffect, useState } from 'react';
import { StyleSheet } from 'react-native';
import { createStore, type Store } from '@/foundation/stores/store';
import { Box } from '@/foundation/ui/kit';
import { colors } from '@/foundation/ui/theme';
import { refresh } from '@/messaging/list/chatList';
import { useNotesLabel } from '@/messaging/list/chatNames';
import type { ChatListRow } from '@/messaging/types';
import { appState } from '@/platform/appState';
import { useSession } from '@/session/SessionProvider';
import { TEXT_START } from './ChatFace';
import { ChatRow, ROW_HEIGHT } from './ChatRow';
import { ChatSheets, type OpenSheet } from './ChatSheets';
import { facesAhead } from './facesAhead';
import { RowList } from './RowList';

interface ChatListViewProps {
  data: readonly ChatListRow[];
  header?: ReactElement | null;
  /** Shown when there is no chat. */
  empty?: ReactElement | null;
  footer?: ReactElement | null;
  onEndReached?: () => void;
}

/** Around the list and what stands above it: on a wide window the time of a row stays within sight of its name. */
export const column = { flex: 1, width: '100%', maxWidth: 720, alignSelf: 'center' } as const;

export function ChatListView({ data, header, empty, footer, onEndReached }: ChatListViewProps) {
  const myId = useSession().user?.id ?? '';
  const [sheet, setSheet] = useState<OpenSheet | null>(null);
  const [isMoved] = useState(() => createStore(false));
  const day = useDay();
  const [askAhead] = useState(facesAhead);
  const see = useCallback(
    (convs: readonly string[]) => {
      askAhead(data, convs[0]);
    },
    [data, askAhead],
  );
  useNotesLabel();
  const renderRow = useCallback(
    (row: ChatListRow) => <ChatRow row={row} myId={myId} day={day} show={setSheet} />,
    [myId, day],
  );
  return (
    <>
      <Edge isShown={isMoved} />
      <RowList
        data={data}
        keyOf={keyOf}
        sortOf={faceOf}
        rowHeight={ROW_HEIGHT}
        renderRow={renderRow}
        Separator={Line}
        header={header}
        empty={empty}
        footer={footer}
        onRefresh={refresh}
        onEndReached={onEndReached}
        onSee={see}
        onMoved={isMoved.set}
      />
      <ChatSheets rows={data} myId={myId} sheet={sheet} show={setSheet} />
    </>
  );
}

const keyOf = (row: ChatListRow) => row.conversation_id;
/** A row that takes the place of one with a face of the same sort needs the fewest changes. */
const faceOf = (row: ChatListRow) => (row.photo_path ? 'photo' : row.is_group ? 'group' : 'letter');
const Line = () => <Box style={styles.line} />;
/** Rows that leave at the top go under something. */
const Edge = ({ isShown }: { isShown: Store<boolean> }) => <Box style={isShown.use() ? styles.edge : styles.noEdge} />;

const today = () => new Date().toDateString();

/** Another text each day. */
function useDay(): string {
  const [day, setDay] = useState(today);
  useEffect(() => {
    const timer = setTimeout(() => setDay(today), new Date(day).setHours(24) - Date.now());
    // A phone that sleeps lets no timer run.
    const stop = appState.onAppPhase(() => setDay(today));
    return () => {
      clearTimeout(timer);
      stop();
    };
  }, [day]);
  return day;
}

const styles = StyleSheet.create({
  edge: { height: StyleSheet.hairlineWidth, backgroundColor: colors.line },
  noEdge: { height: StyleSheet.hairlineWidth },
  line: { height: StyleSheet.hairlineWidth, marginStart: TEXT_START, backgroundColor: colors.lineSoft },
});
