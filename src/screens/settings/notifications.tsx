import { settingsView } from '@/features/settings';
import { retryPushRegistration } from '@/shell/push/registration';

const NotificationSettingsScreen = settingsView('NotificationSettingsScreen');

export default function NotificationSettingsRoute() {
  return <NotificationSettingsScreen onAllowed={retryPushRegistration} />;
}
