/** What the hand feels. Phones without it, or with it turned off, do nothing. */
import * as Haptics from 'expo-haptics';

export const feel = () => void Haptics.selectionAsync().catch(() => {});
export const feelWarning = () =>
  void Haptics.notificationAsync(Haptics.NotificationFeedbackType.Warning).catch(() => {});
