import { secureItems } from '@/platform/secureItems';

// The browser's secure items can only be opened in the background, but the first frame reads preferences at once.
secureItems
  .open()
  .catch((error) => console.error('Stored settings could not be opened', error))
  .finally(() => require('expo-router/entry'));
