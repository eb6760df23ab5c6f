export { ContactsScreen as default } from '@/features/people/ContactsScreen';
