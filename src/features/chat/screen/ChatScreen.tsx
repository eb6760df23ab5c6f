import { Redirect } from 'expo-router';
import { View } from 'react-native';
import { goBack } from '@/foundation/links/goBack';
import { colors } from '@/foundation/ui/theme';
import { useUnlocked } from '@/keys/useUnlocked';
import { useSession } from '@/session/SessionProvider';
import { Conversation, type ConversationProps } from './Conversation';

interface ChatScreenProps extends Omit<ConversationProps, 'conv' | 'myId'> {
  id?: string;
  /** Closes a chat that is beside the chat list. */
  onClose?: () => void;
}

/** The screen of one chat, for a signed-in user. */
export function ChatScreen({ id, ...props }: ChatScreenProps) {
  const { user } = useSession();
  if (!user) return <Redirect href="/welcome" />;
  if (!id) return <Redirect href="/chats" />;
  return <LockGate key={id} conv={id} myId={user.id} {...props} />;
}

/** Loads and shows nothing of a locked chat before the user has unlocked it. */
function LockGate({ onClose = goBack, ...props }: ConversationProps & { onClose?: () => void }) {
  const isUnlocked = useUnlocked(props.conv, onClose);
  return isUnlocked ? <Conversation {...props} /> : <View style={{ flex: 1, backgroundColor: colors.ground }} />;
}
