/*
 * Joins the map of a ride, its tools and the playback panel into one player, which lies either in
 * a block of the page or in a modal over the full screen. The playback, the chosen layer and the
 * camera ref live here, above both places, so the time and the layer survive the move although the
 * map is mounted anew. Seeking moves the playback first and then the camera.
 */
import { useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { ExplorationNotice } from '@/components/exploration/ExplorationNotice';
import type { CameraRef } from '@/components/map/mapProps';
import { OverlayModal } from '@/components/ui/OverlayModal';
import { OverlayPresence } from '@/components/ui/OverlayPresence';
import { RADIUS } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { MAP_MODAL_ORIENTATIONS, useMapLayout } from '@/lib/map/mapLayout';
import type { MapStyleKey } from '@/lib/map/mapStyles';
import { playbackDuration, playbackMoment } from '@/lib/session/playback';
import type { RideTrack } from '@/lib/session/rideTrack';

import { PlaybackPanel } from './PlaybackPanel';
import { TrackMap } from './TrackMap';
import { TrackMapTools } from './TrackMapTools';
import { usePlayback } from './usePlayback';

/**
 * Screens lower than this get the low form of the playback panel.
 */
const LOW_SCREEN = 500;
const NOTHING = { top: 0, right: 0, bottom: 0, left: 0 };

interface TrackPlayerProps {
  track: RideTrack;
  /** Of the block in the page. */
  height: number;
}

export function TrackPlayer({ track, height }: TrackPlayerProps) {
  const insets = useSafeAreaInsets();
  const screen = useMapLayout();
  const camera = useRef<CameraRef>(null);
  const playback = usePlayback(playbackDuration(track.points));
  const [mapStyle, setMapStyle] = useState<MapStyleKey>('offroad');
  const [isFullScreen, setFullScreen] = useState(false);
  /** The full screen also stays while it slides out: there is only ever one map. */
  const [isInPage, setInPage] = useState(true);

  // The place is looked up for the time that playback.seek returns, not for wantedMs, so the
  // camera follows what the playback made of the wish. The camera may be null, as TrackMap
  // withholds the ref while its sketch is shown; the time changes all the same.
  const seek = (wantedMs: number) => {
    const { coordinate } = playbackMoment(track.points, playback.seek(wantedMs));
    camera.current?.setCamera({ centerCoordinate: coordinate });
  };

  // In the page the system covers nothing of the block, so the insets count only in full screen.
  // They turn to zero as soon as closing begins.
  const covered = isFullScreen ? insets : NOTHING;
  // Built once and placed in either the page or the modal, never in both, as the two would share
  // one camera ref.
  const player = (
    <>
      <View style={sheet.map}>
        <TrackMap
          track={track}
          mapStyle={mapStyle}
          isInPage={isInPage}
          timeMs={playback.timeMs}
          camera={camera}
        />
        <TrackMapTools
          mapStyle={mapStyle}
          onChoose={setMapStyle}
          isFullScreen={isFullScreen}
          onFullScreen={() => {
            // Opening takes the player out of the page in the same update that shows the modal. On
            // closing, isInPage is false already and stays so until onExited.
            setInPage(false);
            setFullScreen(!isFullScreen);
          }}
          insets={covered}
        />
      </View>
      {mapStyle === 'exploration' ? <ExplorationNotice inline /> : null}
      <PlaybackPanel
        route={track.route}
        playback={playback}
        onSeek={seek}
        low={screen.height < LOW_SCREEN}
        insets={covered}
      />
    </>
  );

  // The block keeps its height while the player is away, so the page behind doesn't jump. Closing
  // by the system's request only clears isFullScreen; the player returns to the page once the
  // overlay has finished its exit.
  return (
    <View style={[sheet.block, { height }]}>
      {isInPage ? player : null}
      <OverlayPresence onExited={() => setInPage(true)}>
        {isFullScreen ? (
          <OverlayModal
            label="Карта во весь экран"
            onRequestClose={() => setFullScreen(false)}
            supportedOrientations={[...MAP_MODAL_ORIENTATIONS]}
          >
            <View style={sheet.screen}>{player}</View>
          </OverlayModal>
        ) : null}
      </OverlayPresence>
    </View>
  );
}

/**
 * The map takes whatever height the notice and the panel leave, so it shrinks when the exploration
 * layer adds its notice.
 */
const sheet = StyleSheet.create({
  block: { borderRadius: RADIUS.card, overflow: 'hidden', backgroundColor: COLORS.surface },
  map: { flex: 1 },
  screen: { flex: 1, backgroundColor: COLORS.surface },
});
