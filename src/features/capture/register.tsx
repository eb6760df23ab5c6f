import { kindViews } from '@/bubbles/slots';
import { logFailure } from '@/foundation/errors';
import { CardYet, NothingYet } from '@/foundation/ui/lazyViews';
import { resumeLiveStarts } from '@/messaging/liveShares';
import { hosts, onAccountReady } from '@/shell/slots';
import { CameraHost } from './camera/CameraHost';
import { captureView } from './views';

const PollBubble = captureView('PollBubble', CardYet);
const EventBubble = captureView('EventBubble', CardYet);
const LocationBubble = captureView('LocationBubble', CardYet);
const ViewOnceBubble = captureView('ViewOnceBubble', NothingYet);
const RoundVideoBubble = captureView('RoundVideoBubble', NothingYet);

hosts.add('camera', CameraHost);
kindViews.add('round', {
  frame: 'bare',
  draw: ({ message, mine }, onLongPress) => <RoundVideoBubble {...{ message, mine, onLongPress }} />,
});
kindViews.add('poll', {
  draw: ({ message, mine, myId, votes, canVote, nameOf, onVoted }, onLongPress) => (
    <PollBubble {...{ message, mine, myId, votes, canVote, nameOf, onVoted, onLongPress }} />
  ),
});
kindViews.add('event', {
  draw: ({ message, mine, myId, votes, canVote, onVoted }, onLongPress) => (
    <EventBubble {...{ message, mine, myId, votes, canVote, onVoted, onLongPress }} />
  ),
});
kindViews.add('location', {
  draw: ({ message, mine, live }, onLongPress) => <LocationBubble {...{ message, mine, live, onLongPress }} />,
});
kindViews.add('viewOnce', {
  draw: ({ message, mine, opened, onViewOnceOpened }, onLongPress) => (
    <ViewOnceBubble {...{ message, mine, opened, onViewOnceOpened, onLongPress }} />
  ),
});
// Returns no promise, so that the requests don't delay the steps of other features.
onAccountReady.add('liveShares', () => {
  resumeLiveStarts().catch((error) => logFailure('Resuming live locations', error));
});
