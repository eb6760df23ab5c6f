import { holdEarlyClicks } from '@/platform/browserClicks';
import { repeatWrongScripts } from '@/platform/browserImports';
import { keyValue } from '@/platform/keyValue';
import { scripts } from '@/platform/scripts.web';
import { secureItems } from '@/platform/secureItems';
import { loadFonts } from './fonts.web';

/** Lets the storage callbacks run that arrived while a library was loading. */
const nextTask = () => new Promise<void>((resolve) => setTimeout(resolve));

async function start() {
  holdEarlyClicks();
  loadFonts();
  const opened = secureItems.open();
  // Opens the chat database in the meantime.
  keyValue.multiGet([]).catch(() => {});
  // Both libraries take long to load and need no stored settings. All other modules read the settings on import.
  (require('./lazyStyles.web') as typeof import('./lazyStyles.web')).compileStylesOnUse();
  require('react-native').ScrollView;
  (require('./fontWeights.web') as typeof import('./fontWeights.web')).addFontWeights();
  await nextTask();
  require('react-dom/client');
  await nextTask();
  await opened.catch((error) => console.error('Stored settings could not be opened', error));

  // The router adds a state to its own history entries, so a reload keeps its screen. Other addresses come from
  // outside.
  if (!history.state) {
    const { startPathOf } = require('@/foundation/links/linkPlace') as typeof import('@/foundation/links/linkPlace');
    history.replaceState(null, '', startPathOf(location.pathname + location.search + location.hash));
  }

  // Enables `import()` to load scripts. The router would do this too, but too late for the texts.
  require('expo/src/async-require');
  repeatWrongScripts();
  const { firstLanguage, loadLanguage } = require('@/i18n/engine') as typeof import('@/i18n/engine');
  // Without a network and without cached texts, the app starts in English.
  const texts = loadLanguage(firstLanguage()).catch(() => {});

  const { restoreCachedSession } = require('@/session/startUp') as typeof import('@/session/startUp');
  const { session } = require('@/session/sessionState') as typeof import('@/session/sessionState');
  const restored = restoreCachedSession().catch((error) => console.error('The sign-in could not be read yet', error));
  // While the storage answers, here and below, the next modules load.
  (require('./routeMatching') as typeof import('./routeMatching')).speedUpRouter();
  require('@expo/metro-runtime');
  const { App } = require('expo-router/build/qualified-entry');
  await Promise.all([restored, scripts.fetchAfterFailure()]);
  const { ready, user } = session.get();
  if (user) {
    // A returning user already has this script. For a new user, the download can wait until the first screen shows.
    scripts.fetch();
    const chats = (
      require('@/messaging/list/chatList') as typeof import('@/messaging/list/chatList')
    ).restoreCachedChats(user.id);
    require('./RootLayout');
    await chats;
  }
  await texts;
  // Skips the start page, which would only redirect.
  if (ready && location.pathname === '/') history.replaceState(null, '', user ? '/chats' : '/welcome');

  // Like `expo-router/entry`, which however mounts the app in a transition. React renders a transition in many small slices, and
  // all of it again if a store changes between two slices.
  (require('expo') as typeof import('expo')).registerRootComponent(App);
}

// Deferred: the browser records which script requests a file, and would parse this whole script again for that.
Promise.resolve().then(start);
