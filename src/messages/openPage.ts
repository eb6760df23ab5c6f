import { openBrowserAsync } from 'expo-web-browser';
import { Linking } from 'react-native';

/** Opens a web address over the app; other addresses (mail, numbers) go to the app that the phone has for them. */
export function openPage(url: string): void {
  const byItsApp = () => Linking.openURL(url);
  // Small browsers can't show a page over another app.
  const opened = /^https?:/i.test(url) ? openBrowserAsync(url).catch(byItsApp) : byItsApp();
  opened.catch(() => {});
}
