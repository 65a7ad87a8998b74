import type { Routes } from './route'

/** The site under its other name: for a page it is somebody else's. */
function elsewhere(base: string): string {
  const url = new URL(base)
  url.hostname = url.hostname === 'localhost' ? '127.0.0.1' : 'localhost'
  return url.href.replace(/\/school\/api$/, '')
}

/** The models of the platform: two that run here, and one of each kind that makes trouble. */
export const models: Routes = {
  'GET /models': ({ base }) => ({
    models: [
      {
        id: 'sun',
        slug: 'sun',
        name: '正午太阳高度与影子',
        line: 'geo',
        html: 'models/sun.html',
        cover: 'models/sun.jpg',
        tags: ['地球运动', '二十四节气'],
        tagline: '拖动日期和纬度，看一年里正午的太阳有多高、影子有多长',
      },
      {
        id: 'terraces',
        slug: 'terraces',
        name: '河流阶地的形成',
        line: 'geo',
        landing: '/models/terraces.html',
        cover: 'models/terraces.jpg',
        tags: ['河流地貌'],
        tagline: '地壳一次次抬升，河流一次次下切，看阶地怎样一级级留下来',
      },
      {
        id: 'quenby',
        slug: 'quenby',
        name: '用地规划沙盘',
        line: 'pel',
        html: 'quenby.html',
        tagline: '登录后才能打开的模型',
        tags: ['用地', '规划', '沙盘'],
      },
      {
        id: 'outside',
        slug: 'outside',
        name: '校外的模型',
        line: 'geo',
        html: `${elsewhere(base)}/quenby.html`,
        tagline: '在另一个网站上',
      },
      { id: 'gone', slug: 'gone', name: '找不到的模型', line: 'geo', html: 'models/gone.html' },
      { id: 'old', slug: 'heliu-quenby-3d', name: '已下架的模型', html: 'models/sun.html' },
    ],
  }),
}
