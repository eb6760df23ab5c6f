export { ThinBar } from './bars/ThinBar';
export { ChatPicker } from './forward/ChatPicker';
export { ForwardScreen } from './forward/ForwardScreen';
export { ForwardStatusScreen } from './forward/ForwardStatusScreen';
export { ChatScreen } from './screen/ChatScreen';
export { StarredScreen } from './starred/StarredScreen';
export { warmUp } from './warmUp';
