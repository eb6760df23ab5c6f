export { NotesScreen as default } from '@/features/chatlist/NotesScreen';
