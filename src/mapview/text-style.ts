/** The letters of all texts on the map, written into its drawings so that pictures keep them. */
export const FONT = '"PingFang SC", "Microsoft YaHei", "Noto Sans CJK SC", sans-serif'
