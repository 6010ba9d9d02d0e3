import { useState } from 'react';
import { StyleSheet, View } from 'react-native';

import { Button } from '@/components/ui/Button';
import { ErrorText } from '@/components/ui/ErrorText';
import { IconButton } from '@/components/ui/IconButton';
import { RADIUS, SPACE } from '@/components/ui/tokens';
import { useOneAtATime } from '@/components/ui/useOneAtATime';
import { guideError, pickGuidePhoto } from '@/lib/guides/api';

import { Feedback } from './Feedback';
import { Photo } from './Photo';

const MOST_PHOTOS = 6;

interface PhotosProps {
  paths: readonly string[];
  /** Without it the photos can only be looked at. */
  onChange?: (paths: string[]) => void;
  error?: string;
}

export function Photos({ paths, onChange, error }: PhotosProps) {
  const [failure, setFailure] = useState('');
  const { busy, run } = useOneAtATime();
  if (!onChange) return paths.map((path) => <Photo key={path} path={path} />);

  const add = () =>
    run(async () => {
      setFailure('');
      try {
        const path = await pickGuidePhoto();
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
                disabled={busy}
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
          disabled={busy}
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
