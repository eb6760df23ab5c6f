export { ContactInfoScreen } from './ContactInfoScreen';
export { ContactsScreen } from './ContactsScreen';
export { NewChatScreen } from './NewChatScreen';
