import { useEffect, useEffectEvent, useId, useState, type Ref } from 'react';
import Svg, { ClipPath, G, Image, Line, Path, Rect, Text } from 'react-native-svg';

import { MAP_CREDIT } from '@/components/map/mapCredit';
import { LOGO_BOX, LogoDrawing } from '@/components/ui/Logo';
import {
  SHARE_HEIGHT,
  SHARE_WIDTH,
  shareCardLayout,
  type ShareBox,
  type ShareFormat,
} from '@/lib/share/shareCard';
import type { ShareCardLabels } from '@/lib/share/shareCardLabels';

import { RideMotorcycleIcon } from './RideMotorcycleIcon';

const LEFT = 54;
const RIGHT = 1026;
const CORNER = 24;
const LOGO = { x: 870, width: 148, height: 128 };

const LOGO_SCALE = Math.min(LOGO.width / LOGO_BOX.width, LOGO.height / LOGO_BOX.height);
const LOGO_LEFT = LOGO.x + (LOGO.width - LOGO_BOX.width * LOGO_SCALE) / 2;
const LOGO_TOP = (LOGO.height - LOGO_BOX.height * LOGO_SCALE) / 2;

interface Statistic {
  value: string;
  caption: string;
}

function cardStatistics({ duration, average, maximum }: ShareCardLabels): Statistic[] {
  return [
    { value: duration, caption: 'ВРЕМЯ В ЗАЕЗДЕ' },
    { value: average && `${average} км/ч`, caption: 'СРЕДНЯЯ СКОРОСТЬ' },
    { value: maximum && `${maximum} км/ч`, caption: 'МАКСИМАЛЬНАЯ' },
  ].filter((statistic): statistic is Statistic => !!statistic.value);
}

interface RideShareCardProps {
  /** The drawing, to make a picture of. */
  ref?: Ref<Svg>;
  /** On the screen; the height follows. */
  width: number;
  format: ShareFormat;
  labels: ShareCardLabels;
  /** Data URIs: a picture of the drawing can hold no others. */
  mapUri?: string | null;
  photoUri?: string | null;
  /** Map and photo are drawn: from now on, a picture of the card is whole. */
  onMapImageLoaded?: () => void;
}

/** The picture of a ride that riders send. Positions are pixels of the exported image. */
export function RideShareCard({
  ref,
  width,
  format,
  labels,
  mapUri,
  photoUri,
  onMapImageLoaded,
}: RideShareCardProps) {
  const id = useId().replace(/\W/g, '');
  const [loaded, setLoaded] = useState<readonly string[]>([]);
  const height = SHARE_HEIGHT[format];
  const { map, photo } = shareCardLayout(format, !!photoUri);

  const isWhole = !!mapUri && [mapUri, photoUri].every((uri) => !uri || loaded.includes(uri));
  const reportWhole = useEffectEvent(() => onMapImageLoaded?.());
  useEffect(() => {
    if (isWhole) reportWhole();
  }, [isWhole, mapUri, photoUri]);

  const picture = (uri: string, box: ShareBox, clip: string, preserveAspectRatio: string) => (
    <Image
      key={uri}
      // The phone doesn't report a picture that an earlier card has loaded: this one is its own.
      href={uri.replace(';base64,', `;card=${id};base64,`)}
      {...box}
      preserveAspectRatio={preserveAspectRatio}
      clipPath={`url(#${id}-${clip})`}
      onLoad={() => setLoaded((uris) => [...uris, uri])}
    />
  );

  const credit = {
    x: map.x + map.width - 18,
    y: map.y + map.height - 16,
    fontSize: 17,
    textAnchor: 'end',
  } as const;
  const statistics = cardStatistics(labels);
  const column = (RIGHT - LEFT) / Math.max(1, statistics.length);
  const spoken = statistics.map(({ value, caption }) => `${caption}: ${value}`).join(', ');
  return (
    <Svg
      ref={ref}
      width={width}
      height={(width * height) / SHARE_WIDTH}
      viewBox={`0 0 ${SHARE_WIDTH} ${height}`}
      accessible
      accessibilityRole="image"
      accessibilityLabel={`${labels.distance} км на мотоцикле, ${labels.location.join(' ')}, ${spoken}`}
    >
      <ClipPath id={`${id}-map`}>
        <Rect {...map} rx={CORNER} />
      </ClipPath>
      <ClipPath id={`${id}-photo`}>
        <Rect {...photo} rx={CORNER} />
      </ClipPath>
      <G fontFamily="Arial">
        <Rect width={SHARE_WIDTH} height={height} fill="#101715" />
        <Path d="M780 0H1080V286Z" fill="#1B2922" />
        <Rect x={LEFT} y={48} width={8} height={28} fill="#FF5A24" />
        <Text x={80} y={72} fill="#B9C9C0" fontSize={25} fontWeight={700} letterSpacing={4}>
          {labels.type}
        </Text>
        <RideMotorcycleIcon x={872} y={4} size={156} />
        <Text
          x={48}
          y={211}
          fill="#FFFFFF"
          fontSize={Math.min(160, (780 / Math.max(1, Array.from(labels.distance).length)) * 1.55)}
          fontWeight={900}
          letterSpacing={-5}
        >
          {labels.distance}
        </Text>
        <Text x={RIGHT} y={202} fill="#FF7040" fontSize={57} fontWeight={800} textAnchor="end">
          КМ
        </Text>
        <Text x={LEFT} y={292} fill="#FFFFFF" fontSize={70} fontWeight={800} letterSpacing={1}>
          НА МОТОЦИКЛЕ
        </Text>
        {labels.location.map((line, index) => (
          <Text
            key={index}
            x={LEFT}
            y={350 + 39 * index}
            fill="#BACFC0"
            fontSize={32}
            fontWeight={600}
          >
            {line}
          </Text>
        ))}

        <Rect {...map} rx={CORNER} fill="#293E32" />
        {mapUri ? picture(mapUri, map, 'map', 'none') : null}
        {/* A name on the map may lie below it. */}
        <Text {...credit} stroke="#101715" strokeWidth={8} strokeLinejoin="round">
          {MAP_CREDIT}
        </Text>
        <Text {...credit} fill="#BACFC0">
          {MAP_CREDIT}
        </Text>
        {photoUri ? <Rect {...photo} rx={CORNER} fill="#1D2723" /> : null}
        {photoUri ? picture(photoUri, photo, 'photo', 'xMidYMid meet') : null}

        {statistics.map(({ value, caption }, index) => {
          const x = LEFT + column * index;
          return (
            <G key={caption}>
              <Text
                x={x}
                y={height - 308}
                fill="#FFFFFF"
                fontSize={value.length > 11 ? 34 : 41}
                fontWeight={800}
              >
                {value}
              </Text>
              <Text x={x} y={height - 268} fill="#9FB2A7" fontSize={21} letterSpacing={1}>
                {caption}
              </Text>
              {index > 0 ? <Rule x={x - 18} y={height - 356} toY={height - 265} /> : null}
            </G>
          );
        })}
        {labels.motorcycle ? (
          <Text x={LEFT} y={height - 205} fill="#FF855D" fontSize={32} fontWeight={700}>
            {labels.motorcycle}
          </Text>
        ) : null}

        <Rule x={LEFT} toX={RIGHT} y={height - 172} />
        <Text x={LEFT} y={height - 118} fill="#FFFFFF" fontSize={32} fontWeight={700}>
          {labels.name}
        </Text>
        <Text x={LEFT} y={height - 77} fill="#9FB2A7" fontSize={25}>
          {labels.date}
        </Text>
        <G
          transform={
            `translate(${LOGO_LEFT} ${height - 154 + LOGO_TOP}) scale(${LOGO_SCALE}) ` +
            `translate(${-LOGO_BOX.x} ${-LOGO_BOX.y})`
          }
        >
          <LogoDrawing />
        </G>
        <Rect y={height - 12} width={SHARE_WIDTH} height={12} fill="#F05B2A" />
      </G>
    </Svg>
  );
}

function Rule({ x, y, toX = x, toY = y }: { x: number; y: number; toX?: number; toY?: number }) {
  return <Line x1={x} y1={y} x2={toX} y2={toY} stroke="#304338" strokeWidth={2} />;
}
