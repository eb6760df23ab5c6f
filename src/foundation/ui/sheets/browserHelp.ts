/** Functions that a sheet's window needs only in the browser. The phone does all this by itself. */
export function focusFirst(_window: unknown): void {}
export function skipFocus(_view: unknown): void {}
export function dropPulledClick(): void {}
export function skipTwin(_around: unknown, _inside: unknown): void {}
