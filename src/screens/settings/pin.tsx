import { PinSettingsScreen } from '@/features/security/PinSettingsScreen';
import { hasPin, setPin } from '@/messaging/chatService';

export default function PinSettingsRoute() {
  return <PinSettingsScreen hasPin={hasPin} setPin={setPin} />;
}
