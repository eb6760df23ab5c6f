import { keyValue } from '@/platform/keyValue';
import { scripts } from '@/platform/scripts.web';
import { secureItems } from '@/platform/secureItems';
import { loadFonts } from './fonts.web';

async function start() {
  loadFonts();
  const opened = secureItems.open();
  // Opens the database of the chats meanwhile.
  keyValue.multiGet([]).catch(() => {});
  // Both take long to load and need no stored settings; everything else reads them at once.
  require('react-native').ScrollView;
  require('react-dom/client');
  await opened.catch((error) => console.error('Stored settings could not be opened', error));

  // The router marks its own entries in the history, so a reload keeps its screen. Any other address came from outside.
  if (!history.state) {
    const { firstPlaceOf } = require('@/foundation/links/linkPlace') as typeof import('@/foundation/links/linkPlace');
    history.replaceState(null, '', firstPlaceOf(location.pathname + location.search));
  }

  // Lets `import()` load a script. The router brings it along, which is too late for the texts.
  require('expo/src/async-require');
  const { firstLanguage, loadLanguage } = require('@/i18n/engine') as typeof import('@/i18n/engine');
  // Without a network and its texts at hand the app speaks English.
  const texts = loadLanguage(firstLanguage()).catch(() => {});

  const { recallSession } = require('@/session/startUp') as typeof import('@/session/startUp');
  const { session } = require('@/session/sessionState') as typeof import('@/session/sessionState');
  await recallSession().catch((error) => console.error('The sign-in could not be read yet', error));
  const { ready, user } = session.get();
  if (user) {
    // On the device by now. Whoever is new here has to download it, which can wait until there is something to see.
    scripts.fetch();
    await (require('@/messaging/list/chatList') as typeof import('@/messaging/list/chatList')).recallChats(user.id);
  }
  await texts;
  // Saves drawing the start page only to leave it.
  if (ready && location.pathname === '/') history.replaceState(null, '', user ? '/chats' : '/welcome');
  require('expo-router/entry');
}

// In a task of its own: the browser records which script requests a file, and would parse this whole script again for that.
Promise.resolve().then(start);
