/*
 * Edits a new or an existing listing and publishes it. The screen settles which listing is meant
 * and whether the signed-in identity matches the loaded profile, then mounts Editor, which
 * subscribes to the editor's store. Form draws the fields from that state and sends changes back
 * to the editor, so the listing itself is not kept in the components. A submit answers with where
 * to go next: the top of the next step, or the field that holds the form up. Once published is
 * set, the rider is led to their own listings.
 */
import { useLocalSearchParams, useRouter } from 'expo-router';
import { useRef, useState, type ReactNode } from 'react';
import { ActivityIndicator, Keyboard, StyleSheet, Text, View } from 'react-native';
import { useStore } from 'zustand';

import { AppHeader } from '@/components/header/AppHeader';
import { useLeadOnWhen } from '@/components/header/useLeadOn';
import { Action } from '@/components/ui/Action';
import { Button } from '@/components/ui/Button';
import { ErrorText } from '@/components/ui/ErrorText';
import { KeyboardForm, type KeyboardFormHandle } from '@/components/ui/keyboard';
import { TextField } from '@/components/ui/TextField';
import { PAGE, SPACE, TYPE } from '@/components/ui/tokens';
import { usePageEnd } from '@/components/ui/usePageEnd';
import { useAccountState } from '@/lib/account/accountState';
import { useSocialAuthEpoch, useSocialAuthIdentity } from '@/lib/account/identity';
import { GOODS_CATEGORIES, listingErrors, type ListingField } from '@/lib/classifieds/listing';
import {
  createListingEditor,
  type EditedListing,
  type ListingEditor,
  type ListingEditorState,
} from '@/lib/classifieds/listingEditor';
import { COLORS } from '@/lib/config/palette';
import { showAlert } from '@/lib/platform/alerts';
import { randomUuid } from '@/lib/platform/crypto';
import { useEditor, useWritten } from '@/lib/writing/useEditor';

import { GoodsDetails } from './GoodsDetails';
import { CityField, PriceField } from './ListingFields';
import { Options } from './Options';
import { PhotoFields } from './PhotoFields';
import { ServiceForm } from './ServiceForm';

/** Writes a new listing, or changes one. */
export function ListingEditorScreen() {
  const { id, kind } = useLocalSearchParams<{ id?: string; kind?: string }>();
  const identity = useSocialAuthIdentity();
  const epoch = useSocialAuthEpoch();
  // Must equal the identity before the editor opens. While the profile is missing, the text that
  // asks to sign in stands in its place.
  const profileId = useAccountState((state) => state.profile?.id);
  const [newId] = useWritten('new listing', randomUuid);
  // An id in the route wins, and kind is then ignored. Without one, the listing gets the new id,
  // and any kind but "service" means goods.
  const edited: EditedListing = id
    ? { id }
    : { id: newId, kind: kind === 'service' ? 'service' : 'goods' };
  // The key joins the auth epoch and the listing's id, so a change of either mounts a fresh
  // Editor.
  return (
    <View style={sheet.screen}>
      {identity && identity === profileId ? (
        <Editor key={`${epoch} ${edited.id}`} owner={identity} edited={edited} />
      ) : (
        <>
          <AppHeader title="Объявление" showBack showActions={false} />
          <Text style={[TYPE.body, PAGE]}>Войдите в профиль, чтобы редактировать объявления.</Text>
        </>
      )}
    </View>
  );
}

/**
 * Goes by publishedAt, so a draft that was never published still counts as new however often it is
 * reopened.
 */
function titleOf({ listing }: ListingEditorState): string {
  if (!listing) return 'Объявление';
  if (listing.publishedAt) return 'Редактирование';
  return listing.kind === 'service' ? 'Новая услуга' : 'Новое объявление';
}

/**
 * Until the store has a listing there is no form: a spinner shows while it loads, and afterwards
 * the message with a button that loads again.
 */
function Editor({ owner, edited }: { owner: string; edited: EditedListing }) {
  const router = useRouter();
  const editor = useEditor(`listing ${edited.id}`, () => createListingEditor(owner, edited));
  const state = useStore(editor.store);
  const { listing, loading, message, published } = state;
  // Goes back to the tab and opens its own section, which ClassifiedsTab reads from the section
  // parameter.
  useLeadOnWhen(published, () =>
    router.dismissTo({ pathname: '/(tabs)/classifieds', params: { section: 'mine' } }),
  );
  return (
    <>
      <AppHeader title={titleOf(state)} showBack showActions={false} />
      {listing ? (
        <Form editor={editor} state={{ ...state, listing }} />
      ) : (
        <View style={sheet.content}>
          {loading ? (
            <ActivityIndicator color={COLORS.accent} accessibilityLabel="Загрузка" />
          ) : (
            <>
              <ErrorText text={message} />
              <Action title="Повторить" onPress={() => void editor.load()} />
            </>
          )}
        </View>
      )}
    </>
  );
}

interface FormProps {
  editor: ListingEditor;
  /**
   * Narrows the listing to one that is there. Editor checks it first and then spreads it over the
   * state, so Form and Foot need no null checks.
   */
  state: ListingEditorState & { listing: NonNullable<ListingEditorState['listing']> };
}

/** Air above the field that the form scrolls to. */
const ABOVE_FIELD = 12;

function Form({ editor, state }: FormProps) {
  const pageEnd = usePageEnd();
  const page = useRef<KeyboardFormHandle>(null);
  // Filled by the anchors as they are laid out and read after a submit. A ref is enough, as
  // nothing drawn depends on it.
  const positions = useRef(new Map<ListingField, number>());
  // Stops the page from scrolling while a photo is dragged, so that both do not answer to the same
  // movement.
  const [isDragging, setDragging] = useState(false);
  const { listing, step, publishing, addingPhotos, showErrors, message, photoMessage } = state;
  const { change, detail } = editor;
  // Errors stay hidden until the editor sets showErrors. After that they are worked out anew with
  // each render, so a corrected field loses its error at once.
  const errors = showErrors ? listingErrors(listing) : {};

  // Wraps a group of fields and notes its top edge under a field's name, so that submit can scroll
  // to it. The position is relative to the parent view.
  const anchor = (field: ListingField, children: ReactNode) => (
    <View
      onLayout={({ nativeEvent: { layout } }) => positions.current.set(field, layout.y)}
      style={sheet.fields}
    >
      {children}
    </View>
  );
  // Asks the editor to submit and then moves the page by its answer: "next" scrolls to the top, a
  // field's name scrolls to that field, and an empty answer leaves the page where it is.
  const submit = async () => {
    Keyboard.dismiss();
    const end = await editor.submit();
    if (end === 'next') page.current?.scrollToTop();
    else if (end) {
      // The step that holds the field may have to be drawn first.
      requestAnimationFrame(() => {
        // For goods the city shares a row with the price and has no anchor of its own, so the
        // row's position is used. A field at 300 scrolls to 288, and one at 5 to 0, as the result
        // is kept from going below zero. Without a noted position nothing scrolls.
        const y = positions.current.get(end === 'city' && listing.kind === 'goods' ? 'price' : end);
        if (y !== undefined) page.current?.scrollTo(Math.max(0, y - ABOVE_FIELD));
      });
    }
  };
  // Built once here and placed by either form. A message about photos is repeated beside them and
  // wins over the validation error. Photos are removed by object identity, so the list must hold
  // the very object that PhotoFields passes back.
  const photoFields = (
    <PhotoFields
      photos={listing.photos}
      busy={addingPhotos || publishing}
      // The foot of the form is far below.
      error={message === photoMessage && message ? message : errors.photos}
      add={() => void editor.addPhoto()}
      remove={(photo) => change({ photos: listing.photos.filter((other) => other !== photo) })}
      reorder={(photos) => change({ photos })}
      onDragging={setDragging}
    />
  );
  const fields = { listing, errors, change };
  return (
    <KeyboardForm
      ref={page}
      scrollEnabled={!isDragging}
      contentContainerStyle={[sheet.content, pageEnd]}
    >
      {listing.kind === 'service' ? (
        <ServiceForm
          {...fields}
          step={step}
          changeDetail={detail}
          anchor={anchor}
          photoFields={photoFields}
        />
      ) : (
        <>
          {anchor('photos', photoFields)}
          {anchor(
            'title',
            <TextField
              label="Название объявления"
              maxLength={140}
              placeholder="Например, мотоботы Alpinestars Tech 7"
              value={listing.title}
              error={errors.title}
              onChangeText={(title) => change({ title })}
            />,
          )}
          {anchor(
            'price',
            <View style={sheet.row}>
              <View style={sheet.price}>
                <PriceField label="Цена, ₽" {...fields} />
              </View>
              <View style={sheet.city}>
                <CityField label="Город продажи" {...fields} />
              </View>
            </View>,
          )}
          {anchor(
            'category',
            <Options
              label="Категория"
              choices={GOODS_CATEGORIES}
              selected={listing.category}
              choose={(category) => change({ category })}
              error={errors.category}
            />,
          )}
          {anchor('year', <GoodsDetails {...fields} changeDetail={detail} />)}
        </>
      )}
      <Foot
        editor={editor}
        state={state}
        onSubmit={() => void submit()}
        onBack={() => {
          Keyboard.dismiss();
          // Steps count from 0, so step 2 goes back to 1, and step 1 to 0.
          editor.goStep(step === 2 ? 1 : 0);
          page.current?.scrollToTop();
        }}
      />
    </KeyboardForm>
  );
}

/**
 * Submitting and going back stay with Form, because both have to move the page that it holds.
 */
interface FootProps extends FormProps {
  onSubmit: () => void;
  onBack: () => void;
}

/** What went wrong, and the way on. */
function Foot({ editor, state, onSubmit, onBack }: FootProps) {
  // A failed save and a failed submit have separate messages, so both can show at once, and just
  // the first brings a button to save again.
  const { listing, step, message, saveMessage, conflict, publishing, addingPhotos } = state;
  const isService = listing.kind === 'service';
  // A service says "Далее" on steps 0 and 1 and gets its final wording on step 2. Goods have a
  // single page and ignore the step. The back button shows the bare step number: on step 2 it
  // names step 2, which is the one before when counting from 1.
  const next =
    isService && step < 2 ? 'Далее' : listing.publishedAt ? 'Сохранить изменения' : 'Опубликовать';
  // The draft's changes are lost when it is replaced, so the rider has to confirm first. The
  // cancel button has no handler and leaves the draft as it is.
  const askToReplace = () =>
    showAlert(
      'Загрузить опубликованную версию?',
      'Текущие изменения черновика будут заменены опубликованным объявлением.',
      [
        { text: 'Оставить черновик', style: 'cancel' },
        {
          text: 'Загрузить',
          style: 'destructive',
          onPress: () => void editor.replaceConflictingDraft(),
        },
      ],
    );
  return (
    <View style={sheet.foot}>
      {saveMessage ? (
        <>
          <ErrorText text={saveMessage} />
          <Action title="Повторить сохранение" onPress={editor.saveAgain} />
        </>
      ) : null}
      <ErrorText text={message} urgent />
      {conflict ? (
        <Action
          title="Загрузить опубликованную версию"
          disabled={publishing}
          onPress={askToReplace}
        />
      ) : null}
      <Button
        title={publishing ? 'Публикация…' : next}
        busy={publishing}
        disabled={addingPhotos}
        onPress={onSubmit}
      />
      {isService && step > 0 ? (
        <Action title={`Вернуться к шагу ${step}`} disabled={publishing} onPress={onBack} />
      ) : null}
    </View>
  );
}

const sheet = StyleSheet.create({
  screen: { flex: 1, backgroundColor: COLORS.background },
  content: { ...PAGE, gap: SPACE.l, paddingTop: SPACE.s },
  fields: { gap: SPACE.l },
  row: { flexDirection: 'row', gap: SPACE.m },
  price: { flex: 2, minWidth: 0 },
  city: { flex: 3, minWidth: 0 },
  foot: { gap: SPACE.s },
});
