import { useRef } from 'react';
import type { TextInput } from 'react-native';
import { badgeName, forgetBadges, Badge as Verification } from '@/features/people';
import { useLoaded } from '@/foundation/timing/useLoaded';
import { useI18n } from '@/i18n/engine';
import { formatPhone } from '@/session/phoneNumbers';
import {
  AdminShell,
  Body,
  Card,
  Empty,
  failureText,
  forTeam,
  fullWhen,
  Line,
  Muted,
  Section,
  Spinner,
  say,
  useActions,
} from '../kit';
import {
  type BadgeHolderRow,
  badgeEvaluateAll,
  badgeGrant,
  badgeList,
  badgeRevoke,
  badgeRulesGet,
  badgeRulesSet,
} from './badgeService';
import { GiveBadge } from './GiveBadge';
import { RulesCard } from './RulesCard';
import { useBadgeSearch } from './useBadgeSearch';

let loads = 0;
const loadAll = async () => {
  const [holders, rules] = await Promise.all([badgeList(), badgeRulesGet()]);
  return { holders, rules, version: ++loads };
};

const stay = async () => {};

export const AdminBadges = forTeam((t) => t.admBadges, Badges);

function Badges() {
  const { t } = useI18n();
  const { value, failed, error, load } = useLoaded(loadAll);
  const search = useBadgeSearch();
  const { searchAgain } = search;
  const field = useRef<TextInput>(null);
  const find = (phone: string) => {
    search.setText(formatPhone(phone));
    // The search field is far above the list, and focusing it scrolls there.
    field.current?.focus();
  };
  const { busy, run: runOne } = useActions(stay);
  /**
   * Each load replaces the rules, so the page runs one action at a time. After a failure it doesn't load, which keeps
   * unsaved rules.
   */
  const run = async (id: string, action: () => Promise<unknown>, done: () => string) => {
    if (busy.size > 0) return;
    const worked = await runOne(id, async () => {
      await action();
      forgetBadges();
      await Promise.all([load(), searchAgain()]);
    });
    if (worked) say(done());
  };
  const evalAll = async () => {
    let changes = { granted: 0, removed: 0 };
    await run(
      'eval',
      async () => {
        changes = await badgeEvaluateAll();
      },
      () => t.admBdgEvalDone(changes.granted, changes.removed),
    );
  };
  return (
    <AdminShell title={t.admBadges} onRefresh={load}>
      <Section title={t.admBdgGive}>
        <GiveBadge
          search={search}
          field={field}
          busy={busy}
          onGive={(id, kind, days) =>
            run(
              `g${id}`,
              () => badgeGrant(id, kind, days),
              () => t.admBdgGiven,
            )
          }
          onRemove={(id) =>
            run(
              `r${id}`,
              () => badgeRevoke(id),
              () => t.admBdgRemoved,
            )
          }
        />
      </Section>
      {value && (
        <Section title={t.admBdgRules}>
          <RulesCard
            // Every new response resets the form.
            key={value.version}
            rules={value.rules}
            busy={busy}
            onSave={(rules) =>
              rules
                ? run(
                    'save',
                    () => badgeRulesSet(rules),
                    () => t.admBdgSaved,
                  )
                : say(t.admFailed('numbers only'))
            }
            onCheckAll={evalAll}
          />
        </Section>
      )}
      <Section title={t.admBdgCurrent}>
        {failed && <Muted>{failureText(error, t)}</Muted>}
        {!value && !failed && <Spinner />}
        {value?.holders.length === 0 && <Empty />}
        {value?.holders.map((holder) => (
          <Holder key={holder.user_id} holder={holder} onPress={() => find(holder.phone)} />
        ))}
      </Section>
    </AdminShell>
  );
}

function Holder({ holder, onPress }: { holder: BadgeHolderRow; onPress: () => void }) {
  const { t, lang } = useI18n();
  const { kind, source, granted_at, expires_at } = holder;
  const about = [
    badgeName(kind, t),
    source === 'auto' ? t.bdgEarnedTitle : fullWhen(granted_at, lang),
    expires_at && t.bdgUntil(fullWhen(expires_at, lang)),
  ];
  return (
    <Card onPress={onPress}>
      <Line>
        <Verification kind={kind} size={20} />
        <Body bold>{holder.name || formatPhone(holder.phone)}</Body>
      </Line>
      <Muted>{about.filter(Boolean).join(' · ')}</Muted>
    </Card>
  );
}
