/** What a sheet's window needs in the browser only; the phone does both by itself. */
export function focusFirst(_window: unknown): void {}
export function skipFocus(_view: unknown): void {}
export function dropClick(): void {}
