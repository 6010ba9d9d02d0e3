/*
 * Draws the ride's track, the group's members and SOS calls, the meeting point, and over them the
 * controls, notes and style menu. The camera hook holds the view and whether it follows: a gesture
 * suspends it, the locate button or the automatic return resumes it. The group hook moves the
 * camera through the callbacks it is given and reports through the same message as the rest. While
 * a failed map has no style yet, a sketch of the ride covers it. All this state lives in
 * RecordingMapView, whose key ties it to one account and one ride.
 */
import { memo, useEffect, useEffectEvent, useState } from 'react';
import { PixelRatio, StyleSheet, View } from 'react-native';

import { MeetingFlag } from '@/components/events/MeetingFlag';
import { ExplorationLayer } from '@/components/exploration/ExplorationLayer';
import { Camera } from '@/components/map/Camera';
import { Images } from '@/components/map/Images';
import { LocationPuck } from '@/components/map/LocationPuck';
import { MapAppearance } from '@/components/map/MapAppearance';
import { MapView } from '@/components/map/MapView';
import { MarkerView } from '@/components/map/MarkerView';
import { useMapLoading } from '@/components/map/useMapLoading';
import { useSocialAuthIdentity } from '@/lib/account/identity';
import { useMeetingPoint } from '@/lib/events/useMeetingPoint';
import type { Coordinate } from '@/lib/geo/coordinate';
import { STYLE_URLS } from '@/lib/map/mapStyles';
import { useMapPadding } from '@/lib/map/useMapPadding';
import { after } from '@/lib/platform/clock';
import { layerMenuPlace } from '@/lib/recordingMap/layerMenuPlace';
import { ridingCourse } from '@/lib/recordingMap/recordingLine';
import type { TrackPoint } from '@/lib/track/trackPoint';

import { RecordingMapControls } from './RecordingMapControls';
import { RecordingMapLayerMenu } from './RecordingMapLayerMenu';
import { MemberMarkers, SosMarkers } from './RecordingMapMarkers';
import { RecordingMapNotes } from './RecordingMapNotes';
import { RecordingMapTrack } from './RecordingMapTrack';
import { RIDE_IMAGES } from './rideImages';
import { RideSketch } from './RideSketch';
import { useAutoFollow } from './useAutoFollow';
import { useDeviceAllowed } from './useDeviceAllowed';
import { useMapGroup } from './useMapGroup';
import { useRideCamera } from './useRideCamera';

interface RecordingMapProps {
  points: readonly TrackPoint[];
  /** With it the map follows the ride, otherwise the device. */
  recordingId?: string | null;
  /** Whether the camera returns to the rider by itself. */
  autoFollow?: boolean;
  /** The newest fix, which tells whether the rider rides. */
  motionPoint?: TrackPoint | null;
  /** Whether the others of the ride's group are shown. */
  showGroup?: boolean;
  /** The event whose meeting point is shown. */
  eventId?: string | null;
  /** What the screen itself covers at each edge. */
  topInset?: number;
  bottomInset?: number;
  leftInset?: number;
  rightInset?: number;
  /**
   * Moves only the buttons and takes topInset when absent; the camera's padding goes by topInset
   * alone.
   */
  controlsTopInset?: number;
  /** The menu of map styles begins no higher. */
  layerMenuTopInset?: number;
  compactControls?: boolean;
  controlsSide?: 'left' | 'right';
  controlsVisible?: boolean;
}

/** The map of the ride screens. Another account or ride gets a map of its own. */
export const RecordingMap = memo(function RecordingMap(props: RecordingMapProps) {
  const identity = useSocialAuthIdentity();
  return (
    <RecordingMapView
      key={`${identity}:${props.recordingId}`}
      accountId={identity ?? null}
      {...props}
    />
  );
});

const FOG = 'Темно там, где вы ещё не были';
/** From its style to the saved view, the map needs less. */
const VIEW_MS = 3000;

/**
 * The north-east corner takes the largest longitude and latitude, the south-west the smallest:
 * [38, 55] and [39, 54] give ne [39, 55] and sw [38, 54]. The list must not be empty, as Math.max
 * of nothing is -Infinity.
 */
function areaOf(places: readonly Coordinate[]) {
  const lngs = places.map(([lng]) => lng);
  const lats = places.map(([, lat]) => lat);
  return {
    ne: [Math.max(...lngs), Math.max(...lats)] satisfies Coordinate,
    sw: [Math.min(...lngs), Math.min(...lats)] satisfies Coordinate,
  };
}

function RecordingMapView({
  accountId,
  points,
  recordingId = null,
  autoFollow = false,
  motionPoint = null,
  showGroup = true,
  eventId = null,
  topInset = 0,
  bottomInset = 0,
  leftInset = 0,
  rightInset = 0,
  controlsTopInset = topInset,
  layerMenuTopInset = 0,
  compactControls = false,
  controlsSide = 'right',
  controlsVisible = true,
}: RecordingMapProps & { accountId: string | null }) {
  // Null until the first layout; the sketch waits for it.
  const [size, setSize] = useState<{ width: number; height: number } | null>(null);
  const [isMenuWanted, setMenuWanted] = useState(false);
  const [message, setMessage] = useState('');
  const isOnLeft = controlsSide === 'left';
  // Forgets the wish when the controls go, or the menu would spring open on their return. The
  // state is set while rendering, so isMenuOpen still checks both for this pass.
  if (isMenuWanted && !controlsVisible) setMenuWanted(false);
  const isMenuOpen = isMenuWanted && controlsVisible;

  const lastPoint = points.at(-1);
  // Without a ride this stays undefined even if there are points, and camera and puck go by the
  // device.
  const position = recordingId ? lastPoint : undefined;
  const course = position && ridingCourse(points);
  const device = useDeviceAllowed();
  // The insets are what the screen covers, and the numbers are room added to them: a topInset of
  // 40 gives 100. Controls on the left need 76 there instead of 16.
  const padding = useMapPadding({
    paddingTop: topInset + 60,
    paddingBottom: bottomInset + 16,
    paddingLeft: leftInset + (isOnLeft ? 76 : 16),
    paddingRight: rightInset + 16,
  });
  const camera = useRideCamera({
    accountId,
    rideId: recordingId,
    position,
    course,
    isDeviceKnown: device.isAllowed,
    padding,
    // Wrapped in a function because interact is only declared further down, by a hook that itself
    // needs camera.follow.
    onLookAway: () => interact(),
  });
  const meetingPoint = useMeetingPoint(eventId);
  const loading = useMapLoading(STYLE_URLS[camera.mapStyle]);
  // With a weak network the map waits long for its tiles, and doesn't rest before it has them.
  const goAlong = useEffectEvent(() => camera.onMapIdle());
  useEffect(
    () => (loading.hasStyle ? after(VIEW_MS, () => goAlong()) : undefined),
    [loading.hasStyle],
  );
  // Lasts as long as this map is mounted: once closed, the note doesn't return when the rider
  // changes the style and comes back.
  const [isFogKnown, setFogKnown] = useState(false);
  const notes = [
    camera.mapStyle === 'exploration' && !isFogKnown
      ? { text: FOG, onClose: () => setFogKnown(true) }
      : null,
    message ? { text: message, onClose: () => setMessage('') } : null,
  ].filter((note) => note !== null);

  // Brings the given places, the meeting point and the rider's last point into one view. The last
  // point counts even without a ride. If there is nothing to show, the rider gets a message and
  // the camera stays where it is.
  const showPlaces = (ofGroup: readonly Coordinate[]) => {
    const places = [
      ...ofGroup,
      ...(meetingPoint ? [meetingPoint.coordinate] : []),
      ...(lastPoint ? [[lastPoint.lng, lastPoint.lat] satisfies Coordinate] : []),
    ];
    const [first] = places;
    if (!first) {
      setMessage('Пока нет доступных позиций. Откройте участников, чтобы увидеть их состояние.');
      return;
    }
    setMessage('');
    // A single place, or several at the same spot, has no extent to fit, so the camera centres on
    // it. The numbers are compared because each coordinate is an array of its own.
    if (places.every(([lng, lat]) => lng === first[0] && lat === first[1])) camera.focusOn(first);
    else {
      camera.showArea(areaOf(places), {
        paddingTop: topInset + 80,
        paddingRight: rightInset + 40,
        paddingBottom: bottomInset + 40,
        paddingLeft: leftInset + (isOnLeft ? 100 : 40),
      });
    }
  };
  // Gets the camera and the message line as callbacks, so that the hook can answer a focus request
  // with a move or with words.
  const group = useMapGroup({
    accountId,
    shown: showGroup,
    focusOn: camera.focusOn,
    showPlaces,
    say: setMessage,
  });
  // What is shown about the group comes from two places, the selection and the message, and both
  // have to go together.
  const clearNotes = () => {
    group.select([]);
    setMessage('');
  };
  // Another group has other members, and what was said was about the one before.
  const [notedGroup, setNotedGroup] = useState(group.groupId);
  // Compared while rendering, so the old words are never painted beside the new group. The new id
  // is stored as well, which makes the next pass find them equal and stop.
  if (notedGroup !== group.groupId) {
    setNotedGroup(group.groupId);
    clearNotes();
  }

  // Shared by the locate button and the automatic return, so that either also takes away the notes
  // about somebody else.
  const resume = () => {
    camera.resume();
    clearNotes();
  };
  // The automatic return is on only if the screen asks for it, a ride exists, the camera has
  // stopped following and the menu is closed. Looking at a place calls interact through onLookAway
  // and starts the wait again, so a chosen rider stays in sight.
  const { interact, touchStart, touchEnd } = useAutoFollow(
    autoFollow && recordingId !== null && !camera.follow && !isMenuOpen,
    motionPoint,
    resume,
  );
  // Resumes first and asks afterwards. The order matters for the message too: resume clears it, so
  // it can be set only after that.
  const locate = async () => {
    resume();
    // Permission is asked for only if there is neither a ride position nor leave to use the
    // device's.
    if (position || device.isAllowed || (await device.ask())) return;
    setMessage('Разрешите доступ к геопозиции в настройках телефона.');
  };

  // A new loading attempt changes the key of MapView and so builds the native map afresh. The
  // device's puck is left out as soon as the ride has a position, since the track component is
  // given that one to draw.
  return (
    <View
      style={StyleSheet.absoluteFill}
      onLayout={({ nativeEvent: { layout } }) => setSize(layout)}
    >
      <MapView
        key={loading.attempt}
        {...loading.events}
        styleURL={STYLE_URLS[camera.mapStyle]}
        style={StyleSheet.absoluteFill}
        logoPosition={{ left: leftInset + 8, bottom: bottomInset + 8 }}
        attributionPosition={{
          bottom: bottomInset + 8,
          right: rightInset + (isOnLeft ? 8 : 72),
        }}
        onMapIdle={camera.onMapIdle}
        onCameraChanged={(state) => {
          // Camera moves made by the code arrive here as well; without the check for a gesture the
          // map would end its own following. Both kinds are remembered.
          if (state.gestures.isGestureActive) camera.suspend();
          camera.remember(state);
        }}
        onTouchStart={touchStart}
        onTouchEnd={touchEnd}
        onTouchCancel={touchEnd}
      >
        <MapAppearance mapStyle={camera.mapStyle} />
        <Camera {...camera.cameraProps} />
        <Images images={RIDE_IMAGES} />
        <ExplorationLayer showPlaces={camera.mapStyle === 'exploration'} />
        {meetingPoint ? (
          <MarkerView
            coordinate={meetingPoint.coordinate}
            anchor={{ x: 0.5, y: 1 }}
            allowOverlap
            allowOverlapWithPuck
          >
            <MeetingFlag label={meetingPoint.label} />
          </MarkerView>
        ) : null}
        {position || !device.isAllowed ? null : (
          <LocationPuck
            puckBearing="course"
            puckBearingEnabled
            topImage="recording-empty"
            bearingImage="recording-helmet"
            shadowImage="recording-empty"
            scale={0.375 * PixelRatio.get()}
          />
        )}
        <RecordingMapTrack points={points} position={position} course={course} />
        <MemberMarkers
          markers={group.markers}
          now={group.now}
          onPress={(ids) => {
            // The selection takes the place of whatever message stood there, so the two are never
            // shown together.
            group.select(ids);
            setMessage('');
          }}
        />
        <SosMarkers calls={group.calls} onPress={group.showCall} />
      </MapView>
      {recordingId && size && loading.hasFailed && !loading.hasStyle ? (
        <RideSketch points={points} course={course} size={size} padding={padding} />
      ) : null}
      {controlsVisible ? (
        <RecordingMapControls
          side={controlsSide}
          compact={compactControls}
          top={controlsTopInset + 12}
          bottom={bottomInset + 12}
          edge={(isOnLeft ? leftInset : rightInset) + 12}
          isMenuOpen={isMenuOpen}
          onMenu={() => {
            // Opening and closing both clear the notes.
            setMenuWanted(!isMenuOpen);
            clearNotes();
          }}
          onOverview={group.groupId ? group.showAll : undefined}
          isFollowing={camera.follow}
          onLocate={() => void locate()}
        />
      ) : null}
      <RecordingMapNotes
        loading={loading}
        notes={notes}
        group={group}
        style={{
          bottom: bottomInset + 40,
          left: leftInset + (isOnLeft ? 72 : 12),
          right: rightInset + (isOnLeft ? 12 : 68),
        }}
      />
      {isMenuOpen ? (
        <RecordingMapLayerMenu
          mapStyle={camera.mapStyle}
          onChoose={(style) => {
            setMenuWanted(false);
            camera.changeStyle(style);
          }}
          onClose={() => setMenuWanted(false)}
          meetingPoint={meetingPoint}
          onMeetingPoint={() => {
            setMenuWanted(false);
            // The point is missing without an event or before it is known; then the press only
            // closes the menu.
            if (meetingPoint) camera.focusOn(meetingPoint.coordinate);
          }}
          style={layerMenuPlace(
            size,
            { topInset, bottomInset, leftInset, rightInset },
            layerMenuTopInset,
          )}
        />
      ) : null}
    </View>
  );
}
