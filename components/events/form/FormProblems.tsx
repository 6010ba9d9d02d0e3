/*
 * Renders up to three messages: a note for races, a boxed error for the whole form, and a reminder
 * about marked fields. The conditions are independent, so all three can show at once, and with
 * none met nothing is drawn.
 */
import { useRouter } from 'expo-router';
import { StyleSheet, Text, View } from 'react-native';

import { Action } from '@/components/ui/Action';
import { ErrorText } from '@/components/ui/ErrorText';
import { RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

import type { EventFormState } from './useEventForm';

/** What keeps the event from being saved, right above the button. */
export function FormProblems({ form }: { form: EventFormState }) {
  const router = useRouter();
  // `error` is one text for the form, while `errors` is keyed by field. The reminder counts keys,
  // so a key left with an undefined value would still bring it up.
  const { event, draft, error, errors } = form;
  return (
    <>
      {draft.kind === 'race' ? (
        <Text style={TYPE.caption}>
          «Поеду» в VELQ не заменяет регистрацию у организатора гонки.
        </Text>
      ) : null}
      {error ? (
        <View style={sheet.box}>
          <ErrorText urgent text={error} />
          {event ? (
            <Action
              title="Открыть актуальный выезд"
              onPress={() => router.dismissTo(`/event/${event.id}`)}
            />
          ) : null}
        </View>
      ) : null}
      {Object.keys(errors).length > 0 ? (
        <ErrorText text="Проверьте отмеченные поля. Всё введённое сохранено в форме." />
      ) : null}
    </>
  );
}

const sheet = StyleSheet.create({
  box: {
    padding: SPACE.m,
    borderRadius: RADIUS.card,
    borderWidth: 1,
    borderColor: COLORS.danger,
  },
});
