/** The card of group info with the tools for admins. */
import { type Href, router } from 'expo-router';
import { Card, Row, Sep, ToggleRow } from '@/foundation/ui/kit';
import { useI18n } from '@/i18n/engine';
import { setApproveJoins } from '@/messaging/chatService';
import type { ChatDetails } from '@/messaging/types';

interface AdminSettingsProps {
  conv: string;
  details: ChatDetails;
  /** Runs a change of the group, then reloads the group or shows an error. */
  run: (change: () => Promise<unknown>) => void;
}

export function AdminSettings({ conv, details, run }: AdminSettingsProps) {
  const { t } = useI18n();
  const go = (path: Href) => () => router.push(path);
  return (
    <Card title={t.adminTools}>
      <InviteRow conv={conv} />
      <Sep />
      <Row
        icon="status"
        title={t.groupStatus}
        value={t.groupStatusRow}
        onPress={go(`/status/group-post?group=${conv}`)}
      />
      <Sep />
      <Row
        icon="group"
        title={t.groupPermissions}
        value={t.groupPermissionsHint}
        onPress={go(`/group-permissions/${conv}`)}
      />
      <Sep />
      <Row icon="block" title={t.bannedPeople} onPress={go(`/group-bans/${conv}`)} />
      <Sep />
      <ToggleRow
        icon="shield"
        title={t.approveMembers}
        hint={t.approveMembersHint}
        value={details.approveJoins}
        onChange={(on) => run(() => setApproveJoins(conv, on))}
      />
      {details.requests > 0 && (
        <>
          <Sep />
          <Row
            icon="userPlus"
            title={t.pendingRequests}
            value={String(details.requests)}
            onPress={go(`/group-requests/${conv}`)}
          />
        </>
      )}
    </Card>
  );
}

export function InviteRow({ conv }: { conv: string }) {
  const { t } = useI18n();
  return (
    <Row
      icon="link"
      title={t.inviteLink}
      value={t.inviteLinkHint}
      onPress={() => router.push(`/group-invite/${conv}`)}
    />
  );
}
