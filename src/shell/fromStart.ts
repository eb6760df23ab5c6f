/**
 * What acts by itself, most of it when somebody signs out, so it must be there whether or not a screen has used it: screens
 * load what they use only then.
 */
import '@/features/people/presence/presence';
import '@/features/people/privacyExtras';
import '@/foundation/ui/sheets/browserHelp';
import '@/keys/keyRing';
import '@/keys/stickerKeys';
import '@/media/mediaSource';
import '@/messaging/actionQueue';
import '@/messaging/cache/chatCaches';
import '@/messaging/liveShares';
import '@/messaging/outbox/outbox';
import '@/messaging/reminders';
import '@/messaging/searchIndex';
import '@/messaging/stars';
import '@/session/signOut';
import './push/registration';
