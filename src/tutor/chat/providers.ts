export interface Provider {
  name: string
  /** Address of its chat completions. */
  url: string
  model: string
}

const provider = (name: string, server: string, model: string): Provider => ({
  name,
  url: `https://${server}/chat/completions`,
  model,
})

/** Services that answer in the common form. The last entry is for any other. */
export const PROVIDERS: Provider[] = [
  provider('DeepSeek', 'api.deepseek.com/v1', 'deepseek-flash'),
  provider('通义千问', 'dashscope.aliyuncs.com/compatible-mode/v1', 'qwen-plus'),
  provider('智谱 GLM', 'open.bigmodel.cn/api/paas/v4', 'glm-5.3-flash'),
  provider('Kimi', 'api.moonshot.cn/v1', 'kimi-k3'),
  provider('硅基流动', 'api.siliconflow.cn/v1', 'deepseek-ai/DeepSeek-V4.1-Flash'),
  provider('Agnes', 'apihub.agnes-ai.com/v1', 'agnes-3.0-flash'),
  { name: '自定义', url: '', model: '' },
]
