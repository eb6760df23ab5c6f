import { PinCheckScreen } from '@/features/signIn/PinCheckScreen';
import { checkPin } from '@/messaging/chatService';

export default function PinCheckRoute() {
  return <PinCheckScreen checkPin={checkPin} />;
}
