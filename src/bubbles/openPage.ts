import { openBrowserAsync } from 'expo-web-browser';
import { Linking } from 'react-native';

/** Opens web pages in an in-app browser, and other URLs (mail, phone numbers) in the app that handles them. */
export function openPage(url: string): void {
  const byItsApp = () => Linking.openURL(url);
  // Simple browsers don't support in-app pages and reject the call.
  const opened = /^https?:/i.test(url) ? openBrowserAsync(url).catch(byItsApp) : byItsApp();
  opened.catch(() => {});
}
