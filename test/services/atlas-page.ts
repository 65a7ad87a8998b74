import type { Service } from './answer'

/** A school's own atlas page. */
export const atlasPage: Service = ({ url }) =>
  url.pathname === '/atlas.html'
    ? {
        status: 200,
        type: 'text/html; charset=utf-8',
        body: '<!doctype html><title>校本地图集</title><h1>校本地图集</h1>',
      }
    : undefined
