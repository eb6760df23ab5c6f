import { useFocusEffect } from 'expo-router';
import { goBack } from '@/foundation/links/goBack';

/** An address that names no screen, perhaps one of a newer version. Going on to the chats would put them on the stack twice. */
export function UnknownRoute() {
  useFocusEffect(goBack);
  return null;
}
