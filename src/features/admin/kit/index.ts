export { AdminShell, forTeam, MAX_WIDTH, useRole } from './AdminShell';
export { Input } from './Input';
export * from './parts';
export { useActions } from './useActions';
export { type ConfirmOptions, useConfirm } from './useConfirm';
export { PagedList, usePages } from './usePages';
