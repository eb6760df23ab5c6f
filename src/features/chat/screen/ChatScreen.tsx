import { Redirect } from 'expo-router';
import { View } from 'react-native';
import { goBack } from '@/foundation/links/goBack';
import { colors } from '@/foundation/ui/theme';
import { useUnlocked } from '@/keys/useUnlocked';
import { useSession } from '@/session/SessionProvider';
import { Conversation, type ConversationProps } from './Conversation';

interface ChatScreenProps extends Omit<ConversationProps, 'conv' | 'myId'> {
  id?: string;
  /** Closes a chat that stands beside the list. */
  onClose?: () => void;
}

/** One chat, from the first look at what the phone holds of it to the moment when it is left. */
export function ChatScreen({ id, ...props }: ChatScreenProps) {
  const { user } = useSession();
  if (!user) return <Redirect href="/welcome" />;
  if (!id) return <Redirect href="/chats" />;
  return <LockedDoor key={id} conv={id} myId={user.id} {...props} />;
}

/** Nothing of a locked chat is loaded, shown or read before its owner opens it. */
function LockedDoor({ onClose = goBack, ...props }: ConversationProps & { onClose?: () => void }) {
  const isUnlocked = useUnlocked(props.conv, onClose);
  return isUnlocked ? <Conversation {...props} /> : <View style={{ flex: 1, backgroundColor: colors.ground }} />;
}
