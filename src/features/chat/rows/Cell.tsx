import { memo } from 'react';
import type { CellRendererProps } from 'react-native';
import { Box } from '@/foundation/ui/kit';
import type { Message } from '@/messaging/types';

/**
 * The list's wrapper around a row. By default the list rerenders all wrappers while it scrolls; this one rerenders only
 * with its row.
 */
export const Cell = memo(
  function Cell({ cellKey, index, item, ...cell }: CellRendererProps<Message>) {
    return <Box {...cell} />;
  },
  (before, { children }) => rowIn(before.children) === rowIn(children),
);

const rowIn = (children: CellRendererProps<Message>['children']) => (Array.isArray(children) ? children[0] : children);
