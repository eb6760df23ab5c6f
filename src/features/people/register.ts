import { services } from '@/shell/signups';
import { usePresenceHeartbeat } from './presence';

services.add('presence', function Presence() {
  usePresenceHeartbeat();
  return null;
});
