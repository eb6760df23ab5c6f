import { Linking } from 'react-native';

/** Opens a web address over the app. Nobody is told when the phone has nothing to open it with. */
export function openLink(url: string): void {
  Linking.openURL(url).catch(() => {});
}
