import { signedIn } from '../signedIn';
import { GroupStatusPost } from './GroupStatusPost';
import { TextStatus } from './TextStatus';
import { VoiceStatus } from './VoiceStatus';

export const GroupStatusPostScreen = signedIn(GroupStatusPost);
export const TextStatusScreen = signedIn(TextStatus);
export const VoiceStatusScreen = signedIn(VoiceStatus);
