// Puts the chosen palette on the page before anything of it is painted. src/theme/theme-provider.tsx takes over from here.
{
  const chosen = localStorage.getItem('corvantile-theme') ?? 'system';
  const system = matchMedia('(prefers-color-scheme: dark)').matches ? 'dark' : 'light';
  document.documentElement.classList.add(chosen === 'system' ? system : chosen);
}
