import { useFocusEffect } from 'expo-router';
import { goBack } from '@/foundation/links/goBack';

/** For a path without a screen, perhaps of a newer version. Opening the chats would put them on the stack twice. */
export function UnknownRoute() {
  useFocusEffect(goBack);
  return null;
}
