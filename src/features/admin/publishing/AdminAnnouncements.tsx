import { useState } from 'react';
import { colors } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import {
  AdminShell,
  Badge,
  Body,
  Btn,
  Card,
  forTeam,
  fullWhen,
  Gap,
  Input,
  Line,
  Muted,
  PagedList,
  Section,
  useActions,
  useConfirm,
  usePages,
} from '../kit';
import { type AnnouncementRow, announce, announcements, setAnnouncementActive } from '../service';

const MOST_TITLE = 80;
const MOST_BODY = 500;

export const AdminAnnouncements = forTeam((t) => t.admAnnouncements, Announcements);

function Announcements() {
  const { t, lang } = useI18n();
  const pages = usePages<AnnouncementRow>(announcements);
  const { busy, run } = useActions(pages.load);
  const [confirmWindow, ask] = useConfirm();
  const [title, setTitle] = useState('');
  const [body, setBody] = useState('');

  const post = async () => {
    const [head, text] = [title.trim(), body.trim()];
    const note = await ask({ title: t.admAnnPost, message: `${head}\n\n${text}`, confirmLabel: t.admAnnPost });
    if (note === null || !(await run('post', () => announce(head, text)))) return;
    setTitle('');
    setBody('');
  };
  const count = `${body.length}/${MOST_BODY}`;
  return (
    <AdminShell title={t.admAnnouncements} onRefresh={pages.load}>
      {confirmWindow}
      <Section title={t.admNewAnnouncement}>
        <Card>
          <Input label={t.admAnnTitle} value={title} onChangeText={setTitle} maxLength={MOST_TITLE} />
          <Input label={t.admAnnBody} value={body} onChangeText={setBody} maxLength={MOST_BODY} multiline />
          <Muted>{count}</Muted>
          <Muted>{t.admAnnPostHint}</Muted>
          <Btn
            icon="megaphone"
            label={t.admAnnPost}
            busy={busy.has('post')}
            disabled={!title.trim() || !body.trim()}
            onPress={post}
          />
        </Card>
      </Section>
      <PagedList pages={pages}>
        {({ id, active, ...one }) => (
          <Card key={id} accent={active && colors.forest}>
            <Line>
              <Body bold>{one.title}</Body>
              <Badge tone={active ? 'good' : 'muted'} text={active ? t.admAnnActive : t.admAnnInactive} />
              <Gap />
              <Muted>{fullWhen(one.created_at, lang)}</Muted>
            </Line>
            <Body>{one.body}</Body>
            {!!one.created_by_name && <Muted>{one.created_by_name}</Muted>}
            <Line>
              <Btn
                kind={active ? 'soft' : 'primary'}
                label={active ? t.admAnnTurnOff : t.admAnnTurnOn}
                busy={busy.has(id)}
                onPress={() => run(id, () => setAnnouncementActive(id, !active))}
              />
            </Line>
          </Card>
        )}
      </PagedList>
    </AdminShell>
  );
}
