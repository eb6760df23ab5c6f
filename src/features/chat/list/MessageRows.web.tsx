/**
 * The message list for browsers. There, the native list is flipped by a transform, rerenders its cells while scrolling
 * and measures each of them. This list is anchored at its lower end, so that rows added above never move the visible
 * ones.
 */
import {
  memo,
  type ReactElement,
  useImperativeHandle,
  useLayoutEffect,
  useMemo,
  useReducer,
  useRef,
  useState,
} from 'react';
import { onChatViewable } from '@/bubbles/media/onScreen';
import type { Message } from '@/messaging/types';
import type { RowGroup } from '../rows/rowGroups';
import { createRowWindow } from '../rows/rowWindow';
import { MenuSign } from './MenuSign';
import type { MessageRowsProps } from './MessageRows';

export function MessageRows(props: MessageRowsProps) {
  const { messages, renderRow, place, keepsPlace, atNewest, atOldest } = props;
  const now = useRef(props);
  now.current = props;
  const [, draw] = useReducer((times: number) => times + 1, 0);
  const [rows] = useState(() =>
    createRowWindow({ draw, moved: place.moved, see: onChatViewable, oldestNear: () => now.current.onOldestNear() }),
  );
  const { groups, below, height } = rows.take(messages, keepsPlace);
  useImperativeHandle(place.list.ref, () => rows.handle, [rows]);
  useLayoutEffect(rows.drawn);

  const cell = useMemo(() => {
    // React skips a row if it gets the very same element again.
    const drawn = new WeakMap<Message, ReactElement>();
    return (item: Message, index: number) => {
      const element = drawn.get(item) ?? (
        <div key={item.id} style={styles.cell}>
          {renderRow({ item, index })}
        </div>
      );
      drawn.set(item, element);
      return element;
    };
  }, [renderRow]);
  return (
    <div ref={rows.list} style={styles.list}>
      <MenuSign />
      <div style={styles.content}>
        <div style={{ ...styles.end, ...styles.growing }}>{atOldest}</div>
        {/* The height is an estimate. Taller photos must not overlap the content above. */}
        <div ref={rows.box} style={{ ...styles.rows, minHeight: height }}>
          {groups.map(({ key, ...group }) => (
            <RowGroupBox key={key} {...group} messages={messages} cell={cell} />
          ))}
          <div style={{ height: below, flexShrink: 0 }} />
        </div>
        <div style={styles.end}>{atNewest}</div>
      </div>
    </div>
  );
}

interface RowGroupBoxProps extends Omit<RowGroup, 'key'> {
  messages: readonly Message[];
  cell: (item: Message, index: number) => ReactElement;
  /** Whether the list has rendered all rows of the group and added none since. */
  isSteady: boolean;
}

const RowGroupBox = memo(function RowGroupBox({ messages, from, to, cell, isSteady }: RowGroupBoxProps) {
  const rows: ReactElement[] = [];
  for (let index = to - 1; index >= from; index--) rows.push(cell(messages[index]!, index));
  return <div style={isSteady ? styles.group : { ...styles.group, ...styles.growing }}>{rows}</div>;
});

const styles = {
  list: {
    display: 'flex',
    flexDirection: 'column-reverse',
    flex: 1,
    minHeight: 0,
    overflow: 'hidden auto',
    // The wallpaper shows through. Without a layer of its own, the list would be repainted at every scroll step.
    willChange: 'transform',
  },
  content: { flexShrink: 0, padding: '8px 0' },
  end: { display: 'flex', flexDirection: 'column', padding: '0 10px' },
  rows: { display: 'flex', flexDirection: 'column', justifyContent: 'flex-end' },
  group: { flexShrink: 0, contain: 'layout style' },
  // The element grows upwards, and scroll anchoring would keep its upper edge in place.
  growing: { overflowAnchor: 'none' },
  // As wide as the list, for content that reaches over the margins.
  cell: { padding: '0 10px' },
} as const;
