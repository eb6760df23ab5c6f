import { Linking } from 'react-native';

/** Opens the mail app with a "mailto:" address. Rejects when there is none. */
export const openMail = async (address: string): Promise<void> => {
  await Linking.openURL(address);
};
