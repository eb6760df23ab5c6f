/**
 * The browser's own list. The one of the phone stands on its head there, draws its cells anew at every step and measures each
 * of them. This one hangs from its lower end, so that nothing that comes in above moves what is seen.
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
import { onChatViewable } from '@/messages/media/onScreen';
import type { Message } from '@/messaging/types';
import type { Pack } from '../rows/packs';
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
  const { packs, below, height } = rows.take(messages, keepsPlace);
  useImperativeHandle(place.list.ref, () => rows.handle, [rows]);
  useLayoutEffect(rows.drawn);

  const cell = useMemo(() => {
    // The very same answer costs React nothing.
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
        {/* The height is a guess, and a few photos are higher: they must not reach into what stands above. */}
        <div ref={rows.box} style={{ ...styles.rows, minHeight: height }}>
          {packs.map(({ key, ...pack }) => (
            <PackBox key={key} {...pack} messages={messages} cell={cell} />
          ))}
          <div style={{ height: below, flexShrink: 0 }} />
        </div>
        <div style={styles.end}>{atNewest}</div>
      </div>
    </div>
  );
}

interface PackBoxProps extends Omit<Pack, 'key'> {
  messages: readonly Message[];
  cell: (item: Message, index: number) => ReactElement;
  /** The list rendered all its rows and no more were added since. */
  isSteady: boolean;
}

const PackBox = memo(function PackBox({ messages, from, to, cell, isSteady }: PackBoxProps) {
  const rows: ReactElement[] = [];
  for (let index = to - 1; index >= from; index--) rows.push(cell(messages[index]!, index));
  return <div style={isSteady ? styles.pack : { ...styles.pack, ...styles.growing }}>{rows}</div>;
});

const styles = {
  list: {
    display: 'flex',
    flexDirection: 'column-reverse',
    flex: 1,
    minHeight: 0,
    overflow: 'hidden auto',
    // The wallpaper shows through. Without a layer of its own, such a list would be painted anew at every step.
    willChange: 'transform',
  },
  content: { flexShrink: 0, padding: '8px 0' },
  end: { display: 'flex', flexDirection: 'column', padding: '0 10px' },
  rows: { display: 'flex', flexDirection: 'column', justifyContent: 'flex-end' },
  pack: { flexShrink: 0, contain: 'layout style' },
  // It grows upwards, and the browser would keep its upper edge in place.
  growing: { overflowAnchor: 'none' },
  // As wide as the list, for what reaches over the margins.
  cell: { padding: '0 10px' },
} as const;
