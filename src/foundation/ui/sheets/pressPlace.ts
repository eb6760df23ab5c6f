import type { Box } from './placeNear';

/** Where the last press was. Only browsers with a wide window use this. */
export const pressPlace = (): Box | null => null;
