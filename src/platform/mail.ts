import { Linking } from 'react-native';

/** Opens the mail app with a "mailto:" address. Rejects if there is no mail app. */
export const openMail = async (address: string): Promise<void> => {
  await Linking.openURL(address);
};
