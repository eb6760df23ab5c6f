import { useLocalSearchParams } from 'expo-router';
import { settingsView } from '@/features/settings';

const ChatThemeScreen = settingsView('ChatThemeScreen');

export default function Wallpaper() {
  const { conv } = useLocalSearchParams<{ conv?: string }>();
  return <ChatThemeScreen conv={conv} />;
}
