/*
 * Holds projections to fixed coordinates, GCJ-02 to a round trip, and tile rows to the edges that
 * `latOfPx` gives.
 */
import { expect, test } from 'vitest'
import { gcj02ToWgs84, lat2ty, latOfPx, lon2tx, plainLon, projToWgs84, wgs84ToGcj } from './geodesy'

test('positions in China move by some hundred metres to GCJ-02 and back', () => {
  const moved = wgs84ToGcj(119.9727, 31.8112)
  expect(moved[0]).toBeCloseTo(119.97745, 5)
  expect(moved[1]).toBeCloseTo(31.80916, 5)
  const back = gcj02ToWgs84(...moved)
  expect(back[0]).toBeCloseTo(119.9727, 9)
  expect(back[1]).toBeCloseTo(31.8112, 9)
  // West of the box, so both numbers come back untouched and can be compared exactly.
  expect(wgs84ToGcj(2.35, 48.86)).toEqual([2.35, 48.86])
})

/** Longitude and latitude as GDAL gives them. */
test.each([
  [4326, 114.2, 31.5, 114.2, 31.5],
  [4490, 114.2, 31.5, 114.2, 31.5],
  [3857, 12801741.44, 3632749.14, 115, 31],
  [4526, 38600000, 3500000, 115.0539071, 31.6182061],
  [4547, 600000, 3500000, 115.0539071, 31.6182061],
  [4534, 600000, 3500000, 76.0539071, 31.6182061],
])('EPSG %i is read', (epsg, x, y, lon, lat) => {
  // 4526 and 4547 both give zone 13, so meridian 75 + 3 * 13 = 114; 4534 starts the second run at
  // 75.
  const place = projToWgs84(x, y, epsg)!
  expect(place[0]).toBeCloseTo(lon, 6)
  expect(place[1]).toBeCloseTo(lat, 6)
})

test('other projections are not guessed', () => {
  // 4512 and 4555 lie just outside the accepted range.
  for (const epsg of [32650, 4512, 4555, undefined])
    expect(projToWgs84(500000, 3500000, epsg)).toBeNull()
})

test('longitudes are told from -180 to 180 degrees, with both ends', () => {
  // 180 stays, being within half a turn of 0; 550 goes back two turns to -170.
  expect([-180, 180, 190, -190, 360, 550].map(plainLon)).toEqual([-180, 180, -170, 170, 0, -170])
})

test('a tile and its edges belong together', () => {
  const north = latOfPx(256 * 415, 256 * 2 ** 10)
  // The small step off the edge keeps rounding from deciding the row.
  expect(lat2ty(north - 1e-6, 10)).toBe(415)
  expect(lat2ty(north + 1e-6, 10)).toBe(414)
  expect(lon2tx(-180, 10)).toBe(0)
})
