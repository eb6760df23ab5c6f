import { checkPin } from '@/messaging/chatService';
import { PinCheckScreen } from '@/session/screens/PinCheckScreen';

export default function PinCheckRoute() {
  return <PinCheckScreen checkPin={checkPin} />;
}
