import type { Journey, JourneyPrediction } from '../../backend/journeys/journey';
import type { LineData } from '../../backend/places/line-data';

/** Some providers send names percent-encoded. Text that can't be decoded stays as it is. */
function decodeString<Text extends string | null | undefined>(text: Text): Text {
  try {
    return text ? (decodeURIComponent(text) as Text) : text;
  } catch {
    return text;
  }
}

export const decodeJourney = (journey: Journey): Journey => ({
  ...journey,
  segments: journey.segments?.map((segment) => ({
    ...segment,
    lineName: decodeString(segment.lineName),
    destinationName: decodeString(segment.destinationName),
    startPrediction: decodeStop(segment.startPrediction),
    endPrediction: decodeStop(segment.endPrediction),
  })),
});

export const decodeCourse = (course: LineData | null): LineData | null =>
  course && {
    ...course,
    linePredictions: course.linePredictions?.map((stop) => ({
      ...stop,
      stopPointName: decodeString(stop.stopPointName),
    })),
  };

function decodeStop(stop?: JourneyPrediction | null): JourneyPrediction | null | undefined {
  const location = stop?.location;
  if (!location) return stop;
  const { name, city, indicator } = location;
  return {
    ...stop,
    location: {
      ...location,
      name: decodeString(name),
      city: decodeString(city),
      indicator: decodeString(indicator),
    },
  };
}
