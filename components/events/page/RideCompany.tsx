import { router } from 'expo-router';
import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { Avatar } from '@/components/ui/Avatar';
import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/Card';
import { ErrorText } from '@/components/ui/ErrorText';
import { Tap } from '@/components/ui/Tap';
import { SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { EventMemberRow } from '@/lib/events/eventCompany';

import type { AttendanceMembers } from './useAttendanceMembers';

interface RideCompanyProps {
  owner: string;
  /** The outing is over or called off. */
  isOver: boolean;
  people: readonly EventMemberRow[];
  count: number | undefined;
  /** Who is listed in public; none for the company, which sees itself. */
  members?: AttendanceMembers;
  onOpen: () => void;
  children?: ReactNode;
}

const SHOWN = 4;

/** The first few who go, and the way to all of them. */
export function RideCompany(props: RideCompanyProps) {
  const { owner, isOver, people, count = '—', members, onOpen, children } = props;
  const isEmpty = people.length === 0 && !members?.loading && !members?.error;
  return (
    <Card>
      <Tap
        accessibilityLabel={`Участники · ${count}`}
        accessibilityHint="Открыть полный список в отдельном окне"
        onPress={onOpen}
        style={sheet.head}
      >
        <Text style={[TYPE.title, sheet.title]}>
          {`${isOver ? 'Планировали поехать' : 'Участники'} · ${count}`}
        </Text>
        <Text style={sheet.link}>Все →</Text>
      </Tap>
      {people.length > 0 ? (
        <View style={sheet.people}>
          {people.slice(0, SHOWN).map(({ profile_id: id, name, avatar_url: photo }) => (
            <Tap
              key={id}
              accessibilityLabel={`Открыть профиль: ${name}`}
              onPress={() => router.push(`/rider/${id}`)}
              style={sheet.person}
            >
              <Avatar uri={photo} name={name} size={40} />
              <Text numberOfLines={1} style={TYPE.caption}>
                {id === owner ? 'Вы' : name.split(' ')[0]}
              </Text>
            </Tap>
          ))}
        </View>
      ) : null}
      {members?.loading ? <Text style={TYPE.caption}>Загружаем участников…</Text> : null}
      {members?.error ? (
        <>
          <ErrorText text="Не удалось загрузить участников." />
          <Button
            title="Обновить список"
            icon="refresh"
            kind="secondary"
            onPress={() => void members.load()}
          />
        </>
      ) : null}
      {isEmpty ? (
        <Text style={TYPE.caption}>
          {members
            ? 'Публичных отметок пока нет. Приватный состав сюда не входит.'
            : 'В компании пока нет участников.'}
        </Text>
      ) : null}
      {children}
    </Card>
  );
}

const sheet = StyleSheet.create({
  head: { minHeight: TARGET.least, flexDirection: 'row', alignItems: 'center', gap: SPACE.m },
  title: { flex: 1 },
  link: { ...TYPE.strong, color: COLORS.accent },
  people: { flexDirection: 'row', gap: SPACE.s },
  person: { flex: 1, maxWidth: 88, minHeight: 64, alignItems: 'center', gap: SPACE.xs },
});
