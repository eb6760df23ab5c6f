import { ExportBar } from '../export/ExportBar';
import { MarketBanner, OfflineBanner } from '../notices';
import { bars } from '../slots';
import type { OpenChat } from '../state/chatState';
import { DisappearingBar } from './DisappearingBar';
import { GroupNoticeBar } from './GroupNoticeBar';
import { PaySafetyBar } from './PaySafetyBar';
import { PinnedBar } from './PinnedBar';
import { ScheduledBar } from './ScheduledBar';

/** All bars that can appear between the header and the messages, from top to bottom. */
export function ChatBars({ chat }: { chat: OpenChat }) {
  const { state, room, myId } = chat;
  const isSearching = state.use(({ searching }) => searching);
  const isBusy = state.use(({ searching, selectedIds }) => searching || selectedIds.length > 0);
  const { details } = room;
  return (
    <>
      <OfflineBanner />
      <ExportBar chat={chat} />
      {!isSearching && <GroupNoticeBar chat={chat} />}
      {!isBusy && bars.all().map(([name, Bar]) => <Bar key={name} chat={chat} />)}
      {!isBusy && <ScheduledBar chat={chat} />}
      {!isBusy && <PinnedBar chat={chat} />}
      {!isSearching && <DisappearingBar chat={chat} />}
      {details?.kind === 'business' && <MarketBanner conv={chat.conv} seller={details.shop === myId} />}
      <PaySafetyBar chat={chat} />
    </>
  );
}
