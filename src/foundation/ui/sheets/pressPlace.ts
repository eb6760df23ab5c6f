import type { Box } from './placeNear';

/** Where the last press was; only a browser with a wide window asks. */
export const pressPlace = (): Box | null => null;
