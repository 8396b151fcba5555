// Puts the chosen palette on the page before anything of it is painted; src/theme/theme-provider.tsx takes over from here.
// When nobody is signed in the sign-in form follows at once, as text: src/lib/window/draw-into.ts makes it alive. The
// build puts the forms of all languages in front of this script, as `signInForms`.
{
  const page = document.documentElement;
  const chosen = localStorage.getItem('corvantile-theme') ?? 'system';
  const system = matchMedia('(prefers-color-scheme: dark)').matches ? 'dark' : 'light';
  page.classList.add(chosen === 'system' ? system : chosen);

  // Until src/lib/focus/writing.ts follows the keys.
  window.firstKeys = [];
  addEventListener('keydown', (event) => window.firstKeys?.push(event), true);

  // The code of what comes after the start, which `vite.config.ts` names here.
  const loadAhead = (relation) => {
    for (const link of document.querySelectorAll(`link[rel=${relation}]`)) link.rel = 'modulepreload';
  };
  if (window.desktopApi && !desktopApi.startsSignedOut) {
    loadAhead('signed-in');
    if (location.hash.startsWith('#/popout/terminal/')) loadAhead('terminal');
  }

  const showForm = (root, forms) => {
    const saved = localStorage.getItem('app_locale');
    const language = saved in forms ? saved : navigator.language.split('-')[0];
    root.innerHTML = forms[language] ?? forms.en;

    // What is pressed now is done once it can be.
    const keep = (event) => {
      if ('alive' in root.dataset) return;
      const button = event.target.closest('a, button:not([type=submit])');
      const pressed = event.type === 'submit' ? event.target : button;
      if (!pressed) return;
      event.preventDefault();
      root.querySelector('[data-pressed]')?.removeAttribute('data-pressed');
      pressed.setAttribute('data-pressed', '');
    };
    root.addEventListener('submit', keep, true);
    root.addEventListener('click', keep, true);
  };

  const isSignIn = /^(#\/?(login)?)?$/.test(location.hash);
  if (window.desktopApi?.startsSignedOut && isSignIn && typeof signInForms !== 'undefined') {
    if (desktopApi.platform === 'darwin') page.classList.add('platform-mac');
    new MutationObserver((_, observer) => {
      const root = document.getElementById('root');
      if (!root) return;
      observer.disconnect();
      showForm(root, signInForms);
    }).observe(page, { childList: true, subtree: true });
  }
}
