import { type Href, router } from 'expo-router';
import { Row, Sep } from '@/foundation/ui/kit';
import { NothingYet } from '@/foundation/ui/lazyViews';
import { useI18n } from '@/i18n/engine';
import { meRows, privacyCards } from '@/shell/slots';
import { nearbyView } from './index';

const go = (path: Href) => () => router.push(path);

meRows.add('nearby', function NearbyRow() {
  const { t } = useI18n();
  return (
    <>
      <Row icon="location" title={t.nearbyTitle} value={t.nearbyMeHint} onPress={go('/nearby')} />
      <Sep />
    </>
  );
});
meRows.add('invite', function InviteRow() {
  const { t } = useI18n();
  return (
    <>
      <Row icon="share" title={t.invTitle} value={t.invRowHint} onPress={go('/invite')} />
      <Sep />
    </>
  );
});
privacyCards.add('nearby', nearbyView('NearbyPrivacyCard', NothingYet));
