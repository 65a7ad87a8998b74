/*
 * Keeps the topic buttons and the layer ticks in step with the state. A press changes the state
 * first, and then the map is painted from it. Choosing a topic or switching a group also rebuilds
 * the rows, since other parts of the box may have to look different. A single tick needs only the
 * painting: its box shows the change already.
 */
import { $, h } from '../../core/markup/element'
import { paint } from './paint'
import {
  chooseTopic,
  LAYER_DEF,
  LAYER_KEYS,
  type LayerKey,
  ST,
  TOPIC_NAME,
  TOPICS,
  type Topic,
  tickLayer,
} from './state'

function check(label: string, on: boolean, change: (on: boolean) => void, title?: string) {
  const box = h('input', { type: 'checkbox', onchange: () => change(box.checked) })
  box.checked = on
  return h('label', { class: 'check', title }, box, label)
}

function layerRow(key: LayerKey) {
  return check(LAYER_DEF[key].label, ST[key], (on) => {
    tickLayer(key, on)
    paint()
  })
}

const rowsOf = (group: Topic | 'common') =>
  LAYER_KEYS.filter((key) => LAYER_DEF[key].group === group).map(layerRow)

function topicGroup(topic: Topic): HTMLElement {
  const isOn = ST.topicOn[topic]
  const title = isOn ? '关掉这一栏所有图层' : '打开这一栏的图层'
  const all = check(TOPIC_NAME[topic], isOn, (on) => switchGroup(topic, on), title)
  all.classList.add('as-all')
  return h('div', { class: isOn ? 'as-group' : 'as-group off' }, all, ...rowsOf(topic))
}

function switchGroup(topic: Topic, on: boolean) {
  ST.topicOn[topic] = on
  // The topic's place in TOPICS finds the new box, because renderLayers lays the groups out in
  // that order and the common group has no `as-all` box.
  renderLayers()
  // The box that was pressed has been replaced; the next key goes to the new one.
  $('asLayers').querySelectorAll<HTMLElement>('.as-all input')[TOPICS.indexOf(topic)].focus()
  paint()
}

/** Draws the topics and the ticks of all layers from the state. */
export function renderLayers() {
  for (const button of $('asTopics').querySelectorAll<HTMLElement>('[data-topic]')) {
    const isOn = button.dataset.topic === ST.topic
    button.classList.toggle('on', isOn)
    button.setAttribute('aria-pressed', String(isOn))
  }
  const common = h('div', { class: 'as-group' }, h('b', {}, '公共'), ...rowsOf('common'))
  $('asLayers').replaceChildren(...TOPICS.map(topicGroup), common)
}

export function pressTopic({ target }: Event) {
  const topic = (target as Element).closest<HTMLElement>('[data-topic]')?.dataset.topic
  // A press between the buttons has no topic above it and changes nothing.
  if (!topic) return
  chooseTopic(topic as Topic)
  renderLayers()
  paint()
}
