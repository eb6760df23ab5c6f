import { signInView } from '@/features/signIn';
import { checkPin } from '@/messaging/chatService';

const PinCheckScreen = signInView('PinCheckScreen');

export default function PinCheckRoute() {
  return <PinCheckScreen checkPin={checkPin} />;
}
