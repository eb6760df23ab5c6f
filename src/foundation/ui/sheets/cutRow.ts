/**
 * How high a list is drawn that has no room for all its rows: up to the middle of one, which tells that more follow.
 * An edge between two rows looks like the end.
 */
export function cutRow(room: number, rowsHeight: number, count: number): number {
  if (rowsHeight <= room + 1 || !count) return room;
  const row = rowsHeight / count;
  const shown = Math.floor(room / row - 0.5) + 0.5;
  return shown > 1 ? shown * row : room;
}
