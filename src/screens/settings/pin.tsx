import { securityView } from '@/features/security';
import { hasPin, setPin } from '@/messaging/chatService';

const PinSettingsScreen = securityView('PinSettingsScreen');

export default function PinSettingsRoute() {
  return <PinSettingsScreen hasPin={hasPin} setPin={setPin} />;
}
