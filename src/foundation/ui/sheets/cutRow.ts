/**
 * Height of a list that has no room for all its rows. It ends in the middle of a row, which shows that more follow.
 * An edge between two rows would look like the end of the list.
 */
export function cutRow(room: number, rowsHeight: number, count: number): number {
  if (rowsHeight <= room + 1 || !count) return room;
  const row = rowsHeight / count;
  const shown = Math.floor(room / row - 0.5) + 0.5;
  return shown > 1 ? shown * row : room;
}
