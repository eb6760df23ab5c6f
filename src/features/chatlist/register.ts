// Has a part in signing out, so it must be there before anybody does.
import '@/messaging/chatCaches';
