/*
 * Shows a list of photo paths either as plain pictures or, once `onChange` is given, as an
 * editable grid with remove buttons and an add button. The parent owns the list: adding and
 * removing both hand it a whole new array, and only the text of the last failed pick is kept here.
 * Picking runs under a lock that also switches off the remove buttons, so the list can't be
 * changed from this grid while a photo is on its way.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';

import { Button } from '@/components/ui/Button';
import { ErrorText } from '@/components/ui/ErrorText';
import { IconButton } from '@/components/ui/IconButton';
import { RADIUS, SPACE } from '@/components/ui/tokens';
import { useOneAtATime, type OneAtATime } from '@/components/ui/useOneAtATime';
import { guideError, pickGuidePhoto } from '@/lib/guides/api';

import { Feedback } from './Feedback';
import { Photo } from './Photo';

/**
 * Only the add button looks at this limit. With 5 paths it is there, with 6 it is gone, and a
 * longer list from outside is still shown whole.
 */
const MOST_PHOTOS = 6;

interface InputProps {
  /**
   * A path is both the React key and what a removal matches, so the entries have to differ:
   * removing one of two equal paths would drop both.
   */
  paths: readonly string[];
  /** More may have been typed into the form since the photo was picked. */
  onChange: (paths: string[]) => void;
  /** For a form that isn't sent while a photo is on its way. */
  adding?: OneAtATime;
  disabled?: boolean;
  error?: string;
}

/** Photos of a guide or route; without `onChange` they can only be looked at. */
export function Photos({ onChange, ...props }: Partial<InputProps> & Pick<InputProps, 'paths'>) {
  if (onChange) return <PhotosInput {...props} onChange={onChange} />;
  return props.paths.map((path) => <Photo key={path} path={path} />);
}

function PhotosInput({ paths, onChange, adding, disabled = false, error }: InputProps) {
  const [failure, setFailure] = useState('');
  // Called even when `adding` is given, because hooks must run in the same order on each render.
  // The parent's lock then takes its place.
  const own = useOneAtATime();
  const { busy, run } = adding ?? own;
  const isLocked = busy || disabled;

  const add = () =>
    run(async () => {
      setFailure('');
      try {
        const path = await pickGuidePhoto();
        // An empty result leaves the list as it was and shows no error. `paths` is the list from
        // when the button was pressed, which is why removing is locked until the pick ends.
        if (path) onChange([...paths, path]);
      } catch (reason) {
        setFailure(guideError(reason));
      }
    });
  return (
    <View style={sheet.photos}>
      <View style={sheet.grid}>
        {paths.map((path, index) => (
          <View key={path} style={sheet.photo}>
            <Photo compact path={path} label={`Фотография ${index + 1} из ${paths.length}`} />
            <View style={sheet.remove}>
              <IconButton
                icon="close"
                label={`Удалить фото ${index + 1}`}
                disabled={isLocked}
                onPress={() => onChange(paths.filter((other) => other !== path))}
              />
            </View>
          </View>
        ))}
      </View>
      <Feedback loading={busy} error={failure} />
      <ErrorText text={error} />
      {paths.length < MOST_PHOTOS ? (
        <Button
          title="Добавить фото"
          icon="camera"
          kind="secondary"
          disabled={isLocked}
          onPress={() => void add()}
        />
      ) : null}
    </View>
  );
}

const sheet = StyleSheet.create({
  photos: { gap: SPACE.m },
  grid: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.m },
  photo: { width: '47%' },
  remove: {
    position: 'absolute',
    top: SPACE.xs,
    right: SPACE.xs,
    borderRadius: RADIUS.pill,
    backgroundColor: '#111111CC',
  },
});
