/*
 * Draws the top bar of the people screen in two forms. The sections `all` and `friends` appear as
 * tabs beside the profile button, while `requests` and `contacts` get a heading and a button back
 * to the friends. The section is held by the parent and changes only through `onChoose`; the
 * actions at the end are the same in both forms.
 */
import { StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { APP_HEADER_HEIGHT } from '@/components/header/AppHeader';
import { AppHeaderActions } from '@/components/header/AppHeaderActions';
import { HeaderButton } from '@/components/header/HeaderButton';
import { ProfileButton } from '@/components/header/ProfileButton';
import { Segments } from '@/components/ui/Segments';
import { SPACE, TYPE } from '@/components/ui/tokens';

/**
 * The first two are tabs; the other two are reached from inside and count as a level below the
 * friends.
 */
export type PeopleSection = 'all' | 'friends' | 'requests' | 'contacts';

/**
 * The keys of this and of `HEADINGS` together cover the sections. A new one has to join one of
 * them, and the condition in the header has to agree.
 */
const TABS = { all: 'Райдеры', friends: 'Друзья' };
const HEADINGS = { requests: 'Заявки', contacts: 'Из контактов' };

interface PeopleHeaderProps {
  section: PeopleSection;
  /** Requests that wait for the rider's answer. */
  waiting: number;
  /**
   * Serves the tabs and the back button alike, so the parent sees each change of section.
   */
  onChoose: (section: PeopleSection) => void;
}

export function PeopleHeader({ section, waiting, onChoose }: PeopleHeaderProps) {
  // The bar pads itself by the top inset, which keeps it clear of the status bar or a notch.
  const insets = useSafeAreaInsets();
  return (
    <View style={[sheet.header, { paddingTop: insets.top + SPACE.xs }]}>
      {section === 'all' || section === 'friends' ? (
        <>
          <ProfileButton />
          <View style={sheet.middle}>
            <Segments
              label="Кого показать"
              options={TABS}
              value={section}
              counts={{ friends: waiting }}
              countLabel="входящих заявок"
              onChange={onChoose}
            />
          </View>
        </>
      ) : (
        <>
          <HeaderButton
            icon="back"
            label="Вернуться к друзьям"
            onPress={() => onChoose('friends')}
          />
          <Text accessibilityRole="header" numberOfLines={1} style={[TYPE.title, sheet.middle]}>
            {HEADINGS[section]}
          </Text>
        </>
      )}
      <AppHeaderActions />
    </View>
  );
}

/**
 * `middle` is used by both forms and takes the width left between the buttons, so the actions stay
 * at the right edge.
 */
const sheet = StyleSheet.create({
  header: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.xs,
    minHeight: APP_HEADER_HEIGHT,
    paddingHorizontal: 10,
    paddingBottom: SPACE.xs,
  },
  middle: { flex: 1, minWidth: 0 },
});
