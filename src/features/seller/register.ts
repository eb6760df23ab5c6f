import { aboveInput } from '@/features/chat';
import { NothingYet } from '@/foundation/ui/lazyViews';
import { discoverBlocks, meRows } from '@/shell/slots';
import './desk/register';
import { sellerView } from './index';
import { ReplyOfferSlot } from './replies/ReplyOfferSlot';

aboveInput.add('quickReplies', ReplyOfferSlot);
discoverBlocks.add('shops', sellerView('ShopsSection', NothingYet));
meRows.add('businessCard', sellerView('MyBusinessCard', NothingYet));
meRows.add('businessTools', sellerView('BusinessToolsCard', NothingYet));
