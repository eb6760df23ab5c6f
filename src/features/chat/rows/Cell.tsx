import { memo } from 'react';
import type { CellRendererProps } from 'react-native';
import { Box } from '@/foundation/ui/kit';
import type { Message } from '@/messaging/types';

/** What the list puts around a row. The list draws all of them anew whenever it moves on; this one only with its row. */
export const Cell = memo(
  function Cell({ cellKey, index, item, ...cell }: CellRendererProps<Message>) {
    return <Box {...cell} />;
  },
  (before, { children }) => rowIn(before.children) === rowIn(children),
);

const rowIn = (children: CellRendererProps<Message>['children']) => (Array.isArray(children) ? children[0] : children);
