export { ForwardScreen } from './forward/ForwardScreen';
export { ChatScreen } from './screen/ChatScreen';
export { StarredScreen } from './starred/StarredScreen';
export { warmUp } from './warmUp';
