import { onCallMessage } from '@/messaging/list/chatList';
import { provide } from '@/shell/provided';
import { services, stackScreens, tabs } from '@/shell/slots';
import { warmCalls } from './callAccess';
import { CallHost } from './callWindow';
import { IncomingCalls } from './incomingCalls';
import { missedCallsChanged, useMissedCalls } from './missedCalls';
import { placeCall } from './placeCall';

tabs.add('calls', { title: (t) => t.tabCalls, icon: 'phone', useBadge: useMissedCalls });
services.add('incomingCalls', () => IncomingCalls());
services.add('callWindow', () => CallHost());
stackScreens.add('call/[id]', {
  options: { animation: 'fade', gestureEnabled: false },
  // Tapping a call's notification again brings its screen to the front, and a double tap places only one call.
  dangerouslySingular: (_, { id, conv }) => (id === 'new' ? `new ${conv}` : String(id)),
});
onCallMessage(missedCallsChanged);
provide({ placeCall: (...call) => placeCall(...call), warmCalls: (...on) => warmCalls(...on) });
