/** Only browsers fire a click after a long press, so the phone has nothing to drop. */
export function dropClick(): void {}

export function dropHeldClick(): void {}
