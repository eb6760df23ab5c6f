import { NothingYet, onceOpened } from '@/foundation/ui/lazyViews';
import { services } from '@/shell/slots';
import { reportingView } from './index';
import { openReport } from './report';

services.add('reports', onceOpened(openReport, reportingView('ReportSheet', NothingYet)));
