/** Does nothing on phones, whose screen readers notice a new page by themselves. */
export function usePageFocus(_path: string): void {}
