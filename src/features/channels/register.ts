import { NothingYet } from '@/foundation/ui/lazyViews';
import { discoverBlocks } from '@/shell/slots';
import { channelsView } from './index';

discoverBlocks.add('channels', channelsView('ChannelsSection', NothingYet));
