/** A page of people with admin actions for each: banned people, and people who ask to join. */
import { FlashList } from '@shopify/flash-list';
import type { ReactElement } from 'react';
import { StyleSheet, View } from 'react-native';
import type { Loaded } from '@/foundation/timing/useLoaded';
import { EmptyState } from '@/foundation/ui/EmptyState';
import type { IconName } from '@/foundation/ui/icons/Icon';
import { Body, Screen, Sep, TopBar } from '@/foundation/ui/kit';
import { WaitingScreen } from '@/foundation/ui/lazyViews';
import { space } from '@/foundation/ui/theme';

interface PeoplePageProps<Person> {
  title: string;
  hint?: string;
  icon: IconName;
  /** Text for an empty list. */
  empty: string;
  people: Loaded<Person[]>;
  row: (person: Person) => ReactElement;
}

export function PeoplePage<Person extends { user_id: string }>(props: PeoplePageProps<Person>) {
  const { title, hint, icon, empty, people, row } = props;
  return (
    <Screen>
      <View style={styles.column}>
        <TopBar title={title} />
        {people.value ? (
          <FlashList
            data={people.value}
            keyExtractor={(person) => person.user_id}
            renderItem={({ item }) => row(item)}
            ItemSeparatorComponent={Line}
            ListHeaderComponent={hint ? <Body style={styles.hint}>{hint}</Body> : null}
            ListEmptyComponent={<EmptyState icon={icon} text={empty} />}
            maintainVisibleContentPosition={{ disabled: true }}
          />
        ) : (
          <WaitingScreen failed={people.failed} retry={people.load} />
        )}
      </View>
    </Screen>
  );
}

const Line = () => <Sep inset={72} />;

const styles = StyleSheet.create({
  column: { flex: 1, width: '100%', maxWidth: 560, alignSelf: 'center' },
  hint: { paddingHorizontal: space(4), paddingTop: space(1), paddingBottom: space(3) },
});
