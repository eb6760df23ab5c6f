export { ArchivedScreen } from './ArchivedScreen';
export { LockedChatsScreen } from './LockedChatsScreen';
export { NotesScreen } from './NotesScreen';
