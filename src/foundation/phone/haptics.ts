/** Haptic feedback. Does nothing on phones without it or with it turned off. */
import * as Haptics from 'expo-haptics';

export const hapticTick = () => void Haptics.selectionAsync().catch(() => {});
export const hapticWarning = () =>
  void Haptics.notificationAsync(Haptics.NotificationFeedbackType.Warning).catch(() => {});
