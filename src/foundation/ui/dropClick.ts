/** Only browsers send a click after a long press. */
export function dropClick(): void {}
